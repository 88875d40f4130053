#include "tools/gui/RuntimeBaseView.h"

#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(RuntimeViewMgr) {}

RuntimeBaseView::RuntimeBaseView(std::string name) : viewName(std::move(name)) { RuntimeViewMgr::Instance().RegisterView(*this); }

void RuntimeBaseView::Open() {
    if (!std::exchange(isOpening, true)) OpenCallback();
}

void RuntimeBaseView::Close() {
    if (std::exchange(isOpening, false)) CloseCallback();
}

Rect RuntimeBaseView::Center(float width, float height) {
    const auto screenWidth = static_cast<float>(Screen::GetWidth()), screenHeight = static_cast<float>(Screen::GetHeight());
    width = std::min(width, screenWidth), height = std::min(height, screenHeight);
    return {(screenWidth - width) / 2, (screenHeight - height) / 2, width, height};
}

Rect RuntimeBaseView::GetWindowRect() { return Center(700, 400); }

void RuntimeBaseView::OnGUI() {
    if (!isOpening) return;
    Gui::LayoutWindow(0, GetWindowRect(), viewName, [this] {
        OnReapintWindow();
        if (isHadCloseBtn && Gui::Button("关闭窗口", {Gui::MinWidth(0), Gui::MaxHeight(40)})) Close();
    });
}

// All windows.

RuntimeBaseView* RuntimeViewMgr::GetView(const std::string& name) const {
    const auto found = std::ranges::find(views, name, &RuntimeBaseView::GetName);
    return found == views.end() ? nullptr : *found;
}

void RuntimeViewMgr::OpenView(const std::string& name) {
    RuntimeBaseView* view = GetView(name);
    if (!view) return Debug::LogError(Format("找不到窗口 {0}", name));
    CloseAll();
    view->Open();
}

void RuntimeViewMgr::CloseView(const std::string& name) {
    if (RuntimeBaseView* view = GetView(name)) view->Close();
}

void RuntimeViewMgr::SwitchView(const std::string& name) {
    const RuntimeBaseView* view = GetView(name);
    if (view && view->IsOpening())
        CloseView(name);
    else
        OpenView(name);
}

void RuntimeViewMgr::CloseAll() {
    for (RuntimeBaseView* view : views) view->Close();
}

bool RuntimeViewMgr::IsAnyOpen() const { return std::ranges::any_of(views, &RuntimeBaseView::IsOpening); }

void RuntimeViewMgr::OnGUI() {
    for (RuntimeBaseView* view : views) view->OnGUI();
}

void RuntimeViewMgr::OnGameStop() {
    for (RuntimeBaseView* view : views) view->OnGameStop();
}

void RuntimeViewMgr::OnApplicationQuit() {
    for (RuntimeBaseView* view : views) view->OnApplicationQuit();
}

} // namespace Client
