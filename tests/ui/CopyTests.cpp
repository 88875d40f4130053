/*
 * Checks that a widget copied in the middle of its work does not take its passing state for its
 * natural one. Each test makes a widget, brings it into some state (on, grey, open, filled,
 * moving), copies its scene object, and then looks at the copy and often at the source too. Looks,
 * materials and places must go back to what the source had at first, and children that a widget
 * made for itself must not appear twice. The fixture's helpers make the widget, copy it and count
 * what lies below it.
 */
#include "ui/WidgetTest.h"

#include "core/scene/SceneExtensions.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/Instantiate.h"
#include "ui/chat/RichTextGroup.h"
#include "ui/controls/ButtonCompanions.h"
#include "ui/controls/ToggleCompanions.h"
#include "ui/effects/SoftMask.h"
#include "ui/lists/ListView.h"
#include "ui/lists/LoopScrollView.h"
#include "ui/lists/UIBookList.h"
#include "ui/loading/PrefabLoaders.h"
#include "ui/motion/FloatTween.h"
#include "ui/motion/UITweener.h"
#include "ui/touch/UIDrag.h"
#include "ui/windows/UIGrey.h"

using namespace Kestrom;
using namespace Client;

namespace {

// A widget is copied while it is in use, and then at rest again: the copy is as the source was at first.
struct CopyTest : WidgetTest {
    static void Run(int frames) {
        while (frames-- > 0) Frame::Run();
    }
    // Hidden until it has all that it needs.
    template <class T> T& Make(const std::function<void(T&)>& author) const {
        // The object has an Image from the start, which the authors below look up. Its rectangle
        // has its centre at (60, 30), where the touches further down begin.
        SceneObject& object = *MakeImage(canvas, {10, 10, 100, 40}).sceneObject;
        object.SetActive(false);
        T& widget = *object.AddComponent<T>();
        author(widget);
        object.SetActive(true);
        return widget;
    }
    // Copies the whole scene object with its children, puts it under the canvas and returns the
    // component of the same type, so T must be the component that the test goes on with.
    template <class T> T& Copy(const T& source) const {
        return *Instantiate(Ref<SceneObject>(source.sceneObject), canvas.transform)->template GetComponent<T>();
    }
    // Counts the widget's own transform too, and inactive children: a widget without children
    // gives 1.
    static size_t CountBelow(const Component& widget) { return widget.GetComponentsInChildren<Transform>(true).size(); }
};

TEST_F(CopyTest, TogglesKnowTheirUsualLooks) {
    auto& toggle = Make<UI::Toggle>([](UI::Toggle& toggle) {
        auto& image = *toggle.GetComponent<UI::Image>();
        toggle.SetTargetGraphic(&image);
        toggle.sceneObject->AddComponent<UIToggleSprite>()->toggledSprite = MakeSprite();
        auto& color = *toggle.sceneObject->AddComponent<ToggleColor>();
        color.graphic = &image;
        color.toggledColor = Color::red;
    });
    toggle.SetIsOn(true);
    Run(10);
    // The source shows the toggled sprite and red at this moment. The copy must not keep these as
    // its usual look, or it would stay red after it is turned off.
    auto& copy = Copy(toggle);
    EXPECT_EQ(copy.GetImage()->GetSprite(), MakeSprite());
    copy.SetIsOn(false);
    Run(10);
    EXPECT_EQ(copy.GetImage()->GetSprite(), nullptr);
    EXPECT_EQ(copy.GetImage()->GetColor(), Color::white);
}

TEST_F(CopyTest, GreyWindowsGetTheirColoursBack) {
    const Ref<Material> own = New<Material>(*Shader::Find("Vuk/UIDefault")), grey = New<Material>(*Shader::Find("UI/Effect"));
    auto& window = Make<UIGrey>([&](UIGrey& window) { window.GetComponent<UI::Image>()->SetMaterial(own.Get()); });
    UI::Image& part = MakeImage(window, {0, 0, 10, 10});
    part.SetMaterial(own.Get());
    part.sceneObject->AddComponent<SoftMaskable>(); // for lists with soft edges, too
    window.SetIsGrey(true, grey.Get());
    // Four copies are made while the window is grey: the window with all its parts, and the part
    // alone, once inside the grey window, once outside of any window and once in a window that
    // isn't grey.
    auto& copy = Copy(window);
    const Ref<SceneObject> inside = Instantiate(Ref<SceneObject>(part.sceneObject), window.transform);
    const auto& outside = Copy(part);
    const Ref<SceneObject> elsewhere = Instantiate(Ref<SceneObject>(part.sceneObject), Make<UIGrey>([](UIGrey&) {}).transform);
    // The parts are judged by where they lie after a frame: only the one inside the grey window
    // stays grey, the other two get their own material back.
    Run(1);
    EXPECT_EQ(outside.GetMaterial(), own.Get());
    EXPECT_EQ(elsewhere->GetComponent<UI::Image>()->GetMaterial(), own.Get());
    EXPECT_EQ(inside->GetComponent<UI::Image>()->GetMaterial(), grey.Get());
    window.SetIsGrey(false, nullptr);
    EXPECT_EQ(inside->GetComponent<UI::Image>()->GetMaterial(), own.Get());
    // The copied window has a state of its own. Turning the source back leaves it grey until it is
    // turned back itself.
    EXPECT_TRUE(copy.GetIsGrey());
    EXPECT_EQ(copy.GetComponent<UI::Image>()->GetMaterial(), grey.Get());
    copy.SetIsGrey(false, nullptr);
    EXPECT_EQ(copy.GetComponent<UI::Image>()->GetMaterial(), own.Get());
    window.SetIsGrey(true, grey.Get());
    // The part leaves while the window is still grey, and the window is destroyed without being
    // turned back, so the part has to recover its own material by leaving.
    part.transform->SetParent(canvas.transform);
    DestroyNow(window.sceneObject);
    EXPECT_EQ(part.GetMaterial(), own.Get()) << "as a cell in a pool, which another window gets";
}

TEST_F(CopyTest, WhatIsMadeOnceIsThereOnce) {
    const Ref<SceneObject> part = New<SceneObject>("Part");
    part->AddComponent<RectTransform>()->SetSizeDelta({30, 30});
    part->AddComponent<UIBookItem>();
    // Frames run before and after the copying, so that both sides have made their children. The
    // lower limit sees to it that the source has made any at all; two empty widgets would be equal
    // as well. A pointer is returned because a plain reference would be returned as a copy of the
    // widget.
    const auto expectSame = [&](auto& source, size_t least) {
        Run(2);
        auto& copy = Copy(source);
        Run(2);
        EXPECT_GE(CountBelow(source), least);
        EXPECT_EQ(CountBelow(copy), CountBelow(source)) << source.GetType().name;
        return &copy;
    };
    // At least 2: the loader itself and the part that it has loaded.
    expectSame(Make<UIPrefabLoaderSync>([&](auto& loader) { loader.prefab = part; }), 2);
    expectSame(Make<LoopScrollView>([&](auto& strip) { strip.childItemPrefab = part; }), 8);

    auto& book = Make<UIBookList>([&](auto& list) { list.leftItem = list.rightItem = part->GetComponent<UIBookItem>(); });
    book.SetDataCount(4);
    Run(1);
    auto& copiedBook = Copy(book);
    // The copy is filled anew, as its own screen would do. If it didn't know the copied pages as
    // its own, it would add a second set beside them.
    copiedBook.SetDataCount(4);
    EXPECT_EQ(CountBelow(copiedBook), CountBelow(book));

    auto& line = Make<RichTextGroup>([&](RichTextGroup& group) {
        group.sceneObject->AddComponent<FlowLayoutGroup>();
        group.textPrefab = MakeRect(canvas, {}).sceneObject->AddComponent<UI::Text>();
    });
    line.AddText("first");
    auto& copiedLine = *expectSame(line, 2);
    // Clear must reach the text that came with the copy. Otherwise "first" would remain and two
    // texts would be found below.
    copiedLine.Clear();
    copiedLine.AddText("second");
    Run(1);
    const auto texts = copiedLine.GetComponentsInChildren<UI::Text>();
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_EQ(texts[0]->GetText(), "second");
}

TEST_F(CopyTest, WhatIsOpenOrFilledIsCopiedClosedAndEmpty) {
    const Ref<SceneObject> screen = MakeRect(canvas, {0, 0, 200, 120}).sceneObject;
    screen->AddComponent<Canvas>();
    SceneObject& object = *MakeImage(*screen->transform, {0, 0, 40, 20}).sceneObject;
    auto& dropdown = *object.AddComponent<DropdownEx>();
    RectTransform& list = MakeRect(dropdown, {0, 0, 40, 20}, "Template");
    MakeImage(list, {0, 0, 40, 20}).sceneObject->AddComponent<UI::Toggle>();
    list.sceneObject->SetActive(false);
    dropdown.SetTemplate(&list);
    dropdown.AddOptions({New<UI::Dropdown::OptionData>("one")});
    dropdown.activeSceneObject = {MakeRect(dropdown, {}, "Arrow").sceneObject};
    dropdown.activeSceneObject[0]->SetActive(false);
    // This object lies outside the canvas, so it isn't copied along. The copy comes up closed, but
    // must not switch this on while the source is still open.
    dropdown.inactiveSceneObject = {SceneObject::Make("Elsewhere")};
    dropdown.Show();
    // The whole canvas is copied, not just the dropdown, so that an open list or a blocker would
    // come along wherever it lies below the canvas.
    const Ref<SceneObject> copiedCanvas = Instantiate(Ref<SceneObject>(canvas.sceneObject));
    auto& copied = *copiedCanvas->GetComponentInChildren<DropdownEx>();
    const auto find = [&](const char* name) { return TransformExtensions::FindByName(*copiedCanvas->transform, name); };
    EXPECT_TRUE(dropdown.IsShown() && dropdown.activeSceneObject[0]->IsActiveSelf() && !dropdown.inactiveSceneObject[0]->IsActiveSelf());
    EXPECT_FALSE(copied.IsShown() || copied.activeSceneObject[0]->IsActiveSelf() || find("Dropdown List") || find("Blocker"));
    copied.Show();
    EXPECT_TRUE(copied.IsShown() && copied.activeSceneObject[0]->IsActiveSelf());
    DestroyNow(copiedCanvas.Get());

    auto& cells = *MakeRect(canvas, {0, 0, 100, 100}).sceneObject->AddComponent<GridView>();
    cells.GetScrollRect().SetContent(&MakeRect(cells, {}));
    cells.SetCellSize({20, 20});
    cells.CellCountDel = [] { return 3; };
    cells.GetCellDel = [](int) {
        const Ref<SceneObject> cell = SceneObject::Make("Cell");
        cell->AddComponent<RectTransform>();
        return cell.Get();
    };
    cells.Reload();
    Run(1);
    // The view, its content and three cells make 5. The copy keeps the view and the content, which
    // makes 2.
    EXPECT_EQ(CountBelow(cells), 5u);
    EXPECT_EQ(CountBelow(Copy(cells)), 2u) << "whoever fills the first one doesn't know the other's cells";
}

// Each is copied half-way.
TEST_F(CopyTest, WhatMovesKnowsWhereItBelongs) {
    const auto placeOf = [](const Component& widget) { return static_cast<const RectTransform&>(*widget.transform).GetAnchoredPosition(); };
    auto& slider = Make<UITweener>([](UITweener& tweener) {
        tweener.itemList.push_back({.targetRect = tweener.GetComponent<RectTransform>(), .distance = 50, .moveTime = 0.2f});
    });
    const Vector2 home = placeOf(slider);
    Run(5);
    EXPECT_NE(placeOf(slider), home);
    const auto& copiedSlider = Copy(slider);
    // The copy is made away from home. It must end at the source's home and not at a place
    // reckoned from where it was made.
    Run(15);
    EXPECT_EQ(placeOf(copiedSlider), home);

    auto& thing = Make<UIDrag>([](UIDrag& drag) { drag.isCanDrag = true; });
    Run(1);
    // The drag goes from the centre of the widget to (90, 60) and is still held when the copy is
    // made.
    Touch(TouchPhase::Began, {60, 30});
    Touch(TouchPhase::Moved, {90, 60});
    EXPECT_NE(placeOf(thing), home);
    const auto& copiedThing = Copy(thing);
    EXPECT_EQ(placeOf(copiedThing), home);
    Touch(TouchPhase::Ended, {90, 60});
    EXPECT_FALSE(copiedThing.GetComponent<Canvas>()) << "it lies among its neighbours again";
    // Both lie where the next widget is touched.
    DestroyNow(copiedThing.sceneObject);
    DestroyNow(thing.sceneObject);

    auto& button = Make<ButtonClickScale>([](auto& scale) { scale.sceneObject->template AddComponent<UI::Button>(); });
    Run(1);
    Touch(TouchPhase::Began, {60, 30});
    Run(10);
    EXPECT_NE(button.transform->GetLocalScale(), Vector3::one);
    // The source is still pressed and scaled; the copy has its full size at once, without a frame.
    EXPECT_EQ(Copy(button).transform->GetLocalScale(), Vector3::one);
    Touch(TouchPhase::Ended, {60, 30});

    const auto& floating = Make<FloatTween>([](FloatTween&) {});
    Run(30);
    // Unlike the others, a floating copy doesn't start afresh. After ten more frames both are at
    // the same place.
    const auto& copiedFloating = Copy(floating);
    Run(10);
    EXPECT_EQ(placeOf(copiedFloating), placeOf(floating)) << "in step";
}

} // namespace
