#include "tools/gui/DebugWindowTabbar.h"

#include "engine/gui/Gui.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <stdexcept>

namespace Client {

void DebugWindowTabbar::Init() {
    isValid = true;
    windows.clear();
    SelectIndex = 0;
}

void DebugWindowTabbar::Destroy() {
    isValid = false;
    SelectIndex = 0;
    for (const auto& [name, window] : std::exchange(windows, {})) window->Destroy();
}

void DebugWindowTabbar::Update() {
    if (IDebugWindow* window = SelectWindow()) window->Update();
}

IDebugWindow* DebugWindowTabbar::SelectWindow() const {
    const auto index = static_cast<size_t>(SelectIndex);
    return index < windows.size() ? windows[index].second.get() : nullptr;
}

std::vector<std::string> DebugWindowTabbar::GetDebuggerWindowNames() const {
    std::vector<std::string> names;
    for (const auto& [name, window] : windows) names.push_back(name);
    return names;
}

IDebugWindow* DebugWindowTabbar::Find(const std::string& name) const {
    const auto found = std::ranges::find(windows, name, [](const auto& entry) { return entry.first; });
    return found == windows.end() ? nullptr : found->second.get();
}

void DebugWindowTabbar::Add(const std::string& name, std::shared_ptr<IDebugWindow> window) {
    if (Find(name)) throw std::invalid_argument("重复注册窗口！ " + name);
    windows.emplace_back(name, std::move(window));
}

void DebugWindowTabbar::RegisterWindow(const std::string& name, std::shared_ptr<IDebugWindow> window) {
    if (!isValid) return Debug::LogError("[DebugWindowTabbar] is invalid.");
    if (name.empty()) throw std::invalid_argument("name is invalid.");
    const size_t slash = name.find('/');
    if (slash == name.npos || slash + 1 == name.size()) return Add(name, std::move(window));
    const std::string group = name.substr(0, slash), rest = name.substr(slash + 1);
    if (!Find(group)) {
        auto bar = std::make_shared<DebugWindowTabbar>();
        bar->Init();
        bar->RegisterWindow(rest, std::move(window)); // first, as it may raise
        return Add(group, std::move(bar));
    }
    auto* bar = dynamic_cast<DebugWindowTabbar*>(Find(group));
    if (!bar) throw std::invalid_argument("重复注册窗口！ " + group);
    bar->RegisterWindow(rest, std::move(window));
}

bool DebugWindowTabbar::Draw(const char* lastTab) {
    const std::vector<std::string> names = GetDebuggerWindowNames();
    std::vector<Gui::Content> tabs(names.begin(), names.end());
    if (lastTab) tabs.emplace_back(lastTab);
    const int chosen = Gui::Toolbar(SelectIndex, tabs, {Gui::Height(40)});
    if (chosen >= static_cast<int>(names.size())) return !lastTab;
    if (chosen != SelectIndex) {
        SelectWindow()->OnLeave();
        SelectIndex = chosen;
        SelectWindow()->OnEnter();
    }
    const std::shared_ptr<IDebugWindow> window =
        windows[static_cast<size_t>(chosen)].second; // a copy, as its buttons may end the game and destroy this bar
    if (auto* bar = dynamic_cast<DebugWindowTabbar*>(window.get())) bar->Draw();
    window->OnDraw();
    return true;
}

} // namespace Client
