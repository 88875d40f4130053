#include "Benchmark.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/Screens.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "engine/ui/text/Text.h"
#include "ui/lists/ListDelegates.h"

using namespace Client;

namespace {

constexpr int rowCount = 1000;
constexpr float rowHeight = 6, room = 60; // ten rows in view

// 1,000 rows with a picture and a text each, in a view with a canvas of its own.
struct Rows {
    const Ref<SceneObject> row = New<SceneObject>("Row");

    Rows() {
        OpenScreen();
        Frame::At(Phase::Late, "scroll views", &UiSystem::BeforeLate);
        Frame::AddSceneSteps();
        Time::captureFramerate = 60;
        row->AddComponent<RectTransform>()->SetSizeDelta({room, rowHeight});
        row->AddComponent<ListViewCell>();
        row->AddComponent<UI::Image>();
        const Ref<SceneObject> label = New<SceneObject>("Label");
        label->AddComponent<UI::Text>()->SetFontSize(5);
        label->transform->SetParent(row->transform, false);
    }
    ~Rows() {
        Time::captureFramerate = 0;
        SceneManager::UnloadAll();
    }

    static void Fill(const Component& made, int number) {
        made.transform->GetChild(0)->GetComponent<UI::Text>()->SetText("Row " + std::to_string(number));
    }
    static UI::ScrollRect& MakeView() {
        const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        auto& view = *SceneObject::Make("View", canvas.transform)->AddComponent<UI::ScrollRect>();
        view.sceneObject->AddComponent<Canvas>();
        view.sceneObject->AddComponent<UI::RectMask2D>();
        view.GetRectTransform()->SetSizeDelta({room, room});
        view.horizontal = false;
        return view;
    }
    UI::ScrollRect& MakeList() const {
        auto& view = MakeView();
        view.sceneObject->AddComponent<TarvelScroller>();
        auto& list = *view.sceneObject->AddComponent<ListViewSimpleDelegate>();
        list.SetCellPrefab(row->GetComponent<ListViewCell>());
        list.NumberOfCellsDel = [] { return rowCount; };
        list.CellRefreshDel = [](ListViewCell* cell, int dataIndex, int) { Fill(*cell, dataIndex); };
        Frame::Run();
        return view;
    }
    UI::ScrollRect& MakeGroup() const {
        auto& view = MakeView();
        auto& content = *SceneObject::Make("Content", view.transform)->AddComponent<RectTransform>();
        content.SetSizeDelta({room, rowCount * rowHeight});
        auto& group = *content.sceneObject->AddComponent<UI::VerticalLayoutGroup>();
        group.SetChildControlHeight(false);
        group.SetChildForceExpandHeight(false);
        for (int i = 0; i < rowCount; ++i) Fill(*Instantiate(row, &content)->transform, i);
        view.SetContent(&content);
        Frame::Run();
        return view;
    }
};

void Close(const UI::ScrollRect& view) { DestroyNow(view.transform->GetRoot()->sceneObject); }

void Fling(UI::ScrollRect& view) {
    if (view.GetVerticalNormalizedPosition() < 0.1f) view.SetVerticalNormalizedPosition(1);
    view.velocity = {0, 600};
    Frame::Run();
}

} // namespace

BENCHMARK("ui/open", "ms") {
    const Rows rows;
    benchmark.Compare([&] { Close(rows.MakeList()); }, [&] { Close(rows.MakeGroup()); });
}

BENCHMARK("ui/scroll", "ms") {
    const Rows rows;
    UI::ScrollRect &list = rows.MakeList(), &group = rows.MakeGroup();
    const auto show = [&](bool isList) {
        list.transform->GetRoot()->sceneObject->SetActive(isList);
        group.transform->GetRoot()->sceneObject->SetActive(!isList);
    };
    benchmark.Compare(
        [&] {
            show(true);
            Fling(list);
        },
        [&] {
            show(false);
            Fling(group);
        });
}
