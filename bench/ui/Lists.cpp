/*
 * Compares a list view that is told its row count and fills cells on request with a layout group
 * that holds all 1,000 rows as objects. Both are built from the same row prefab in the same kind
 * of view, once to time opening and closing, once to time scrolling. The Rows object owns the
 * prefab and sets up the frame steps, so it has to outlive the views made from it.
 */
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

// 1,000 rows with two pictures and two texts each, in a view with a canvas of its own.
struct Rows {
    const Ref<SceneObject> row = New<SceneObject>("Row");
    const Ref<Font> font = OpenFont();

    Rows() {
        OpenScreen();
        Frame::At(Phase::Late, "scroll views", &UiSystem::BeforeLate);
        Frame::AddSceneSteps();
        // A fixed step for each frame, so the distance scrolled doesn't depend on the speed of the
        // machine. The destructor sets it back for the benchmarks that follow.
        Time::captureFramerate = 60;
        row->AddComponent<RectTransform>()->SetSizeDelta({room, rowHeight});
        row->AddComponent<ListViewCell>();
        row->AddComponent<UI::Image>();
        // The texts must be added before the small picture, as Fill finds them as children 0 and
        // 1.
        for (int i = 0; i < 2; ++i) {
            auto& text = AddPart<UI::Text>();
            text.SetFont(font.Get());
            text.SetFontSize(5);
        }
        AddPart<UI::Image>().GetRectTransform()->SetSizeDelta({5, 5});
    }
    ~Rows() {
        Time::captureFramerate = 0;
        SceneManager::UnloadAll();
    }

    template <class T> T& AddPart() const {
        const Ref<SceneObject> part = New<SceneObject>("Part");
        part->transform->SetParent(row->transform, false);
        return *part->AddComponent<T>();
    }
    // Works on a cell of the list as well as on a copy in the group, since both have the children
    // of the prefab. Row 205 reads "Row 205" and "5 of 100".
    static void Fill(const Component& made, int number) {
        made.transform->GetChild(0)->GetComponent<UI::Text>()->SetText("Row " + std::to_string(number));
        made.transform->GetChild(1)->GetComponent<UI::Text>()->SetText(std::to_string(number % 100) + " of 100");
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
        // Called with the index of a row, so a cell that is used again must get both its texts
        // anew; Fill sets both.
        list.CellRefreshDel = [](ListViewCell* cell, int dataIndex, int) { Fill(*cell, dataIndex); };
        // The frame is part of the opening: the delegates have to be in place before it runs.
        Frame::Run();
        return view;
    }
    UI::ScrollRect& MakeGroup() const {
        auto& view = MakeView();
        auto& content = *SceneObject::Make("Content", view.transform)->AddComponent<RectTransform>();
        // 1,000 rows of 6 units make 6,000, a hundred times the height of the view.
        content.SetSizeDelta({room, rowCount * rowHeight});
        auto& group = *content.sceneObject->AddComponent<UI::VerticalLayoutGroup>();
        // The group only places the rows; they keep the height of the prefab, which the content
        // size above counts on.
        group.SetChildControlHeight(false);
        group.SetChildForceExpandHeight(false);
        for (int i = 0; i < rowCount; ++i) Fill(*Instantiate(row, &content)->transform, i);
        view.SetContent(&content);
        Frame::Run();
        return view;
    }
};

// The view hangs below a canvas made for it alone, so destroying the root takes everything that
// MakeView added.
void Close(const UI::ScrollRect& view) { DestroyNow(view.transform->GetRoot()->sceneObject); }

// Milliseconds of a frame in which the list flies on by one or two rows.
double Fling(UI::ScrollRect& view) {
    constexpr int frames = 50;
    SceneObject& canvas = *view.transform->GetRoot()->sceneObject;
    canvas.SetActive(true);
    double start = 0;
    for (int i = -3; i < frames; ++i) { // the first ones show it again
        // The frames from -3 to -1 are not timed, so exactly 50 are counted.
        if (i == 0) start = Benchmark::MicrosecondsSpent();
        // 0 is the end of the list. Jumping back to the top before it keeps the rows moving in
        // each frame.
        if (view.GetVerticalNormalizedPosition() < 0.1f) view.SetVerticalNormalizedPosition(1);
        // Set anew each frame, so that the view doesn't slow down. At 60 frames a second, 600
        // units a second are 10 a frame, or 1.7 rows.
        view.velocity = {0, 600};
        Frame::Run();
    }
    const double spent = Benchmark::MicrosecondsSpent() - start;
    canvas.SetActive(false);
    return spent / 1000 / frames;
}

} // namespace

BENCHMARK("ui/open", "ms") {
    const Rows rows;
    benchmark.Compare([&] { Close(rows.MakeList()); }, [&] { Close(rows.MakeGroup()); });
}

BENCHMARK("ui/scroll", "ms") {
    const Rows rows;
    UI::ScrollRect &list = rows.MakeList(), &group = rows.MakeGroup();
    // Both start hidden, since Fling shows the view it measures and hides it afterwards; otherwise
    // the other one would be in its time.
    for (const UI::ScrollRect* view : {&list, &group}) view->transform->GetRoot()->sceneObject->SetActive(false);
    constexpr int rounds = 10;
    double ours = 0, plain = 0;
    for (int i = 0; i < rounds; ++i) {
        ours += Fling(list) / rounds;
        plain += Fling(group) / rounds;
    }
    benchmark.Report(ours, plain);
}
