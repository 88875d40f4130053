/*
 * Drives a looping strip, a page-turning book and an accordion through simulated frames, and
 * checks what ends up on screen: item numbers, positions, sizes and scroll places. A fixture
 * builds its widget from coloured, numbered plates or boxes under the canvas, a test then moves it
 * by method calls, touches or a set velocity, and frames are run before the result is read. Times
 * turn into frames at 50 a second, so the global capture rate has to be 50 whenever Run is used.
 * Callbacks without captures reach the test through static variables, which tests set again before
 * use.
 */
#include "ui/WidgetTest.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/SizeFitters.h"
#include "engine/ui/text/Text.h"
#include "ui/lists/Accordion.h"
#include "ui/lists/LoopScrollView.h"
#include "ui/lists/UIBookList.h"

using namespace Client;
using namespace Kestrom;

namespace {

struct ListWidgetTest : WidgetTest {
    static void Run(float seconds) {
        // Rounds because a float product such as 0.18 * 50 may fall just below 9, and cutting it
        // off would lose a frame. A test that asks for 0.1 seconds gets 5 frames.
        for (int frames = Maths::RoundToInt(seconds * 50); frames > 0; --frames) Frame::Run();
    }
    // A coloured plate with a text.
    static Ref<SceneObject> MakePlate(const Vector2& size, const Color& color) {
        const Ref<SceneObject> plate = New<SceneObject>("Plate");
        plate->AddComponent<RectTransform>()->SetSizeDelta(size);
        plate->AddComponent<UI::Image>()->SetColor(color);
        const Ref<SceneObject> label = New<SceneObject>("Label");
        label->AddComponent<RectTransform>()->SetSizeDelta(size);
        label->transform->SetParent(plate->transform, false);
        auto& text = *label->AddComponent<UI::Text>();
        text.SetAlignment(TextAnchor::MiddleCenter);
        text.SetFontSize(16);
        text.SetColor(Color::black);
        return plate;
    }
    // Writes to the first text found below the plate. Tests later read the number back from the
    // same place, so the text on a plate tells which index it was last filled for.
    static void Write(const SceneObject& plate, int number) { plate.GetComponentInChildren<UI::Text>()->SetText(std::to_string(number)); }
};

// A strip.

struct PickerTest : ListWidgetTest {
    // Builds a paged strip that shows the numbers 1 to 12 over and over. With the gap of 4, items
    // lie 30 apart when vertical (26 + 4) and 50 apart when horizontal (46 + 4); tests that work
    // out positions depend on these steps.
    LoopScrollView& MakePicker(bool isVertical) const {
        const Ref<SceneObject> item = MakePlate(isVertical ? Vector2{60, 26} : Vector2{46, 30}, {0.7f, 0.85f, 1, 1});
        auto& view = Make<UI::ScrollRect>(canvas, isVertical ? Rect{70, 10, 60, 90} : Rect{10, 40, 150, 30});
        // The view stays inactive until the prefab, root, direction and content are all set, so
        // the strip does not become active half configured.
        view.sceneObject->SetActive(false);
        view.sceneObject->AddComponent<UI::RectMask2D>();
        auto& strip = *view.sceneObject->AddComponent<LoopScrollView>();
        strip.isVertical = isVertical;
        strip.isPage = true;
        strip.childItemPrefab = item;
        strip.loopRoot = MakeRect(view, {}, "Items").sceneObject;
        // Both branches must have one type: the first is cast to the shared base class, and the
        // second converts to it.
        auto& group = isVertical
                          ? static_cast<UI::HorizontalOrVerticalLayoutGroup&>(*strip.loopRoot->AddComponent<UI::VerticalLayoutGroup>())
                          : *strip.loopRoot->AddComponent<UI::HorizontalLayoutGroup>();
        group.SetSpacing(4);
        view.SetContent(&MakeRect(view, {}, "Content"));
        strip.loopRoot->transform->SetParent(view.GetContent(), false);
        // Content and item root both hang from the top left corner with their pivot there, so an
        // anchored position of zero puts them at the start of the view in either direction.
        for (auto* rectangle : {view.GetContent(), strip.loopRoot->GetComponent<RectTransform>()}) {
            rectangle->SetAnchorMin({0, 1});
            rectangle->SetAnchorMax({0, 1});
            rectangle->SetPivot({0, 1});
            rectangle->SetAnchoredPosition({});
            rectangle->SetSizeDelta({60, 30});
        }
        view.sceneObject->SetActive(true);
        // Indices can be negative when the strip turns backwards, and % keeps the sign in C++,
        // hence the second + 12. Index -1 gives (-1 + 12) % 12 + 1 = 12, and index 12 gives 1
        // again.
        strip.AddFlushListener([](SceneObject* plate, int index) { Write(*plate, (index % 12 + 12) % 12 + 1); });
        // Has to follow the listener, so that items that exist already get their numbers too.
        strip.FlushAllChild();
        Run(0.1f);
        return strip;
    }
};

// Leaves out both the content and the loop root, which MakePicker sets by hand.
TEST_F(PickerTest, AStripWithoutAContentFillsItsView) {
    auto& view = Make<UI::ScrollRect>(canvas, {10, 40, 150, 30});
    view.sceneObject->SetActive(false);
    auto& strip = *view.sceneObject->AddComponent<LoopScrollView>();
    strip.childItemPrefab = MakePlate({46, 30}, Color::white);
    view.sceneObject->SetActive(true);
    Run(0.1f);
    for (const Ref<SceneObject>& item : strip.goLinkedList) {
        const Vector3 middle = item->transform->GetPosition();
        EXPECT_NEAR(middle.y, 55, 0.01f);
        // The view begins at x = 10 and an item is 46 wide, so one middle lies at 10 + 23 = 33 and
        // the others whole items away. The remainder is taken to the nearest multiple, so items
        // left of the view pass as well: -13 - 33 = -46 gives 0.
        EXPECT_NEAR(std::remainder(middle.x - 33, 46), 0, 0.01f);
    }
}

// The view gets an empty rectangle and takes its size from the window's layout group, so the item
// count must follow the laid out size, both at the start and after each change.
TEST_F(PickerTest, AStripHasItemsForAllOfItsView) {
    RectTransform& window = MakeRect(canvas, {0, 0, 100, 100});
    window.sceneObject->SetActive(false);
    window.sceneObject->AddComponent<UI::VerticalLayoutGroup>();
    auto& strip = *Make<UI::ScrollRect>(window, {}).sceneObject->AddComponent<LoopScrollView>();
    strip.childItemPrefab = MakePlate({10, 10}, Color::white);
    window.sceneObject->SetActive(true);
    // No frame has run since the window was switched on. Ten items of 10 cover the width of 100,
    // and 14 leave four to spare.
    EXPECT_EQ(strip.childCount, 14) << "in its window's first frame";
    strip.AddFlushListener([](SceneObject* plate, int number) { Write(*plate, number); });
    strip.FlushAllChild();
    Frame::Run();
    window.SetSizeDelta({200, 100}); // the device is turned
    Frame::Run();
    // Twenty items cover the new width of 200, again with four to spare.
    EXPECT_EQ(strip.childCount, 24);
    const auto read = [&](size_t place) { return std::stoi(strip.goLinkedList[place]->GetComponentInChildren<UI::Text>()->GetText()); };
    // Items added for the wider view must carry on the numbering without a gap or a repeat,
    // whatever number the first one has.
    for (size_t i = 1; i < 24; ++i) EXPECT_EQ(read(i), read(0) + static_cast<int>(i));
    Run(0.1f);
    // The window grows about its middle at 50 and now reaches from -50 to 150. The middles of the
    // outermost visible items of 10 are therefore -45 and 145, and the ends of the list must lie
    // there or further out.
    EXPECT_LE(strip.goLinkedList.front()->transform->GetPosition().x, -45) << "where the view begins";
    EXPECT_GE(strip.goLinkedList.back()->transform->GetPosition().x, 145);
    strip.loopRoot->GetComponent<UI::HorizontalLayoutGroup>()->SetSpacing(-5); // each covers half of the one before it
    window.SetSizeDelta({180, 100});
    Frame::Run();
    // Spacing -5 leaves a step of 5, so 180 / 5 = 36 items cover the view, and four more make 40.
    EXPECT_EQ(strip.childCount, 40);
}

// Feeds the strip a huge distance, a NaN and a huge offset. It must neither hang nor lose its
// place.
TEST_F(PickerTest, AWrongNumberDoesNotHoldAPicker) {
    LoopScrollView& picker = MakePicker(false);
    static int calls, last;
    // Static variables keep their values when a test is repeated in the same process, so the count
    // starts again here.
    calls = 0;
    picker.AddFlushListener([](SceneObject*, int number) { ++calls, last = number; });
    picker.Move(2e7f, 0.1f);
    Run(0.2f);
    // Passing 20 million items one by one would call the listener far more often, so this holds
    // only if the strip jumps. The tolerance of 100 below allows for the items around the target
    // and for float steps of 2 at this size.
    EXPECT_LT(calls, 100);
    EXPECT_NEAR(last, 2e7f, 100);
    const float place = picker.GetComponent<UI::ScrollRect>()->GetHorizontalNormalizedPosition();
    picker.Move(std::numeric_limits<float>::quiet_NaN(), 1);
    picker.Move(0, 0.1f); // from where the first one would end
    Run(0.2f);
    // Exact equality also rules out that the NaN has reached the position, since NaN is not equal
    // to itself.
    EXPECT_EQ(picker.GetComponent<UI::ScrollRect>()->GetHorizontalNormalizedPosition(), place);
    picker.moveDistance = 1e30f;
    Run(0.1f);
    // Counts the complaints and empties the list in one step. One is expected for the whole test.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(PickerTest, WhoFillsAnItemMayTakeAllAway) {
    static LoopScrollView* picker;
    picker = &MakePicker(false);
    // The list is emptied while the strip is in the middle of filling its items, so code that
    // walks the list may not count on its elements after calling a listener.
    picker->AddFlushListener([](SceneObject*, int) { picker->goLinkedList = {}; });
    picker->Move(40, 0.01f);
    Run(0.1f);
    EXPECT_TRUE(picker->goLinkedList.empty());
}

// Both movements are asked for while the view is inactive. They take effect together once it is
// shown, and both end callbacks run.
TEST_F(PickerTest, MovementsBeforeAStripIsShownAddUp) {
    auto& view = Make<UI::ScrollRect>(canvas, {0, 0, 100, 10});
    view.sceneObject->SetActive(false);
    auto& strip = *view.sceneObject->AddComponent<LoopScrollView>();
    strip.childItemPrefab = MakePlate({10, 10}, Color::white);
    strip.AddFlushListener([](SceneObject* plate, int number) { Write(*plate, number); });
    static int ended;
    ended = 0;
    for (const float way : {1.0f, 2.0f}) strip.Move(way, 0.2f, [] { ++ended; });
    view.sceneObject->SetActive(true);
    strip.FlushAllChild();
    // Shorter than the 0.2 seconds either movement was given: movements from before the strip was
    // shown are expected to be over by now.
    Run(0.1f);
    EXPECT_EQ(ended, 2);
    // The view begins at x = 0, so the first item with its middle to the right of that is the one
    // at the edge. After moving 1 + 2 items it is number 3.
    const auto first = std::ranges::find_if(strip.goLinkedList, [](const auto& item) { return item->transform->GetPosition().x > 0; });
    EXPECT_EQ((*first)->GetComponentInChildren<UI::Text>()->GetText(), "3") << "is at the view's edge";
}

TEST_F(PickerTest, APickerTurnsWithoutEnd) {
    LoopScrollView& picker = MakePicker(true);
    EXPECT_EQ(picker.childCount, 8);
    UI::ScrollRect& view = *picker.GetComponent<UI::ScrollRect>();
    // Items keep their places when others change ends.
    const auto topOf = [&](const std::string& name) { return picker.loopRoot->transform->Find(name)->GetPosition().y; };
    for (const float speed : {1500.0f, -3000.0f}) {
        // The velocity is set between the two drag calls, so the end of the drag finds it as if a
        // finger had flung the strip. At 50 frames a second, 1500 is 30 units or one item a frame,
        // and -3000 is two items the other way.
        picker.OnBeginDrag(*New<EventSystems::PointerEventData>());
        view.velocity = {0, speed};
        picker.OnEndDrag(*New<EventSystems::PointerEventData>());
        for (int i = 0; i < 40; ++i) {
            float content = view.GetContent()->GetAnchoredPosition().y;
            const float before = topOf("Plate3");
            Frame::Run();
            content -= view.GetContent()->GetAnchoredPosition().y;
            // The content's shift is subtracted from the plate's, which leaves 0 for a plate that
            // moves along with it. A plate sent to the other end jumps by all 8 items of 30, that
            // is 240, and the remainder takes such jumps out.
            EXPECT_NEAR(std::remainder(topOf("Plate3") - before + content, 8 * 30), 0, 0.01f);
        }
    }
    Run(2);
    EXPECT_EQ(view.velocity, Vector2());
    // A place that is a whole number of item steps means the picker came to rest on an item and
    // not between two.
    EXPECT_NEAR(std::remainder(view.GetNormalizedPosition().y, picker.GetSingleChildNormalizePos()), 0, 1e-3f);
    ExpectPicture("Picker");
}

// Flings the picker at 30 speeds from 300 to 2939, each at 15 and at 60 frames a second, and
// compares where it stops.
TEST_F(PickerTest, APickerStopsAtTheSameItemHoweverLongFramesTake) {
    LoopScrollView& picker = MakePicker(true);
    UI::ScrollRect& view = *picker.GetComponent<UI::ScrollRect>();
    const float start = view.GetNormalizedPosition().y;
    for (float speed = 300; speed < 3000; speed += 91) {
        std::vector<float> ends;
        for (const int framerate : {15, 60}) {
            Time::captureFramerate = framerate;
            // Brings the picker back to its first place before each fling, as both frame rates
            // need the same start. Move counts in items, so the distance is divided by the size of
            // one: two items too far gives -2.
            picker.Move((start - view.GetNormalizedPosition().y) / picker.GetSingleChildNormalizePos(), 0);
            for (int i = 0; i < 3; ++i) Frame::Run();
            view.velocity = {0, speed};
            picker.OnEndDrag(*New<EventSystems::PointerEventData>());
            // Four seconds at either rate. Run would not do here, because it counts 50 frames to
            // the second.
            for (int i = 0; i < 4 * framerate; ++i) Frame::Run();
            ends.push_back(view.GetNormalizedPosition().y);
        }
        EXPECT_NEAR(ends[0], ends[1], 1e-3f) << speed;
    }
    // The rate is global, and Run in later tests counts on 50.
    Time::captureFramerate = 50;
}

// A movement that is overtaken ends at once and calls its end callback, but its distance is not
// lost.
TEST_F(PickerTest, ANewMovementTakesOver) {
    LoopScrollView& picker = MakePicker(false);
    static int ended;
    ended = 0;
    const auto read = [&] { return picker.goLinkedList[2]->GetComponentInChildren<UI::Text>()->GetText(); };
    picker.Move(0, 0);
    Run(0.1f);
    picker.Move(7, 0.5f, [] { ++ended; });
    Run(0.2f);
    EXPECT_EQ(ended, 0);
    picker.Move(1, 0.1f);
    // No frame has run since the second Move, so the callback of the first was called from within
    // that call.
    EXPECT_EQ(ended, 1);
    Run(0.3f);
    picker.sceneObject->SetActive(false);
    picker.sceneObject->SetActive(true);
    // Twelve items are one full turn of the numbers, so the same place in the list must read the
    // same afterwards. The strip was switched off and on just before, and must still move and call
    // back.
    picker.Move(12, 0.2f, [] { ++ended; });
    const std::string before = read();
    Run(0.4f);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(read(), before) << "once around";

    const auto placeOf = [&] { return picker.GetComponent<UI::ScrollRect>()->GetHorizontalNormalizedPosition(); };
    const float start = placeOf();
    static LoopScrollView* carousel;
    carousel = &picker;
    for (int i = 0; i < 2; ++i) {
        picker.Move(1, 0.2f, [] { carousel->Move(1, 1); }); // the first one's listener goes on, and is overtaken
        Run(0.1f);
    }
    picker.Move(1, 0.1f);
    Run(0.2f);
    // The three direct calls count for one item each. The callbacks ask for one more item twice,
    // but those requests are overtaken before they get anywhere, so the sum is 3 and not 5.
    EXPECT_NEAR((placeOf() - start) / picker.GetSingleChildNormalizePos(), 3, 0.01f) << "quick calls add up";
    Run(1);
    // A second later nothing has been added, so no overtaken movement of 1 second was still under
    // way.
    EXPECT_NEAR((placeOf() - start) / picker.GetSingleChildNormalizePos(), 3, 0.01f);
}

// The first finger lifts while the second is still down. The picker may not run on or settle until
// the second one is lifted too.
TEST_F(PickerTest, ASecondFingerHoldsThePicker) {
    LoopScrollView& picker = MakePicker(true);
    Touch(TouchPhase::Began, {100, 50}, 0);
    Touch(TouchPhase::Moved, {100, 70}, 0);
    Touch(TouchPhase::Began, {90, 50}, 1);
    for (float y = 52; y < 68; y += 2) Touch(TouchPhase::Moved, {90, y}, 1);
    Touch(TouchPhase::Ended, {100, 70}, 0);
    const float held = picker.GetComponent<UI::ScrollRect>()->GetVerticalNormalizedPosition();
    Run(0.5f);
    EXPECT_EQ(picker.GetComponent<UI::ScrollRect>()->GetVerticalNormalizedPosition(), held);
    // Lifts the last finger, so that no touch is left open when the test ends.
    Touch(TouchPhase::Ended, {90, 68}, 1);
}

// A book.

struct BookTest : ListWidgetTest {
    static inline std::vector<int> filled;
    UIBookList* book;

    // Gives page 5 a colour of its own and tells odd pages from even ones, so that the refresh
    // callback can see from the colour whether a page was made from the right template.
    static Color ColorOf(int page) {
        return page == 5 ? Color{1, 0.7f, 0.7f, 1} : page % 2 ? Color{1, 0.95f, 0.8f, 1} : Color{0.8f, 0.95f, 0.85f, 1};
    }

    // Builds a book of six pages, 180 wide from x = 10 to 190. Its pages are 90 wide, so the open
    // ones have their middles at 55 and 145, which is 45 to either side of the fold at 100.
    BookTest() {
        filled.clear();
        SceneObject& object = *MakeRect(canvas, {10, 10, 180, 100}, "Book").sceneObject;
        object.SetActive(false);
        book = object.AddComponent<UIBookList>();
        // The fixture holds a reference to each template, as the plates have no parent. The book
        // gets pointers to their components.
        const auto makePage = [&](int page) { return pages.emplace_back(MakePlate({90, 100}, ColorOf(page)))->AddComponent<UIBookItem>(); };
        book->leftItem = makePage(1);
        book->rightItem = makePage(2);
        book->spectialItems = {{5, makePage(5)}};
        // A type other than 0, so that the callback can tell the special page from the ordinary
        // ones.
        book->spectialItems[0].bookItem->type = 7;
        const Ref<Texture2D> shadow = New<Texture2D>(12, 1, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        for (int x = 0; x < 12; ++x) pixels.push_back({0.3f, 0.2f, 0.1f, static_cast<float>(x) / 12});
        // Alpha rises from 0 to 11/12 across the strip. The cast keeps x / 12 from being an
        // integer division, which would give 0 throughout.
        shadow->SetPixels(pixels);
        shadow->wrapMode = TextureWrapMode::Clamp;
        shadow->Apply();
        book->shadowSP = Sprite::Create(shadow.Get(), {0, 0, 12, 1}, {0.5, 0.5});
        // At this speed a turn takes half a second, which the waits in the tests are chosen by.
        book->speed = 2;
        book->CellRefresh = [](SceneObject* page, int index, int type) {
            EXPECT_EQ(type, index == 5 ? 7 : 0);
            EXPECT_EQ(page->GetComponent<UI::Image>()->GetColor(), ColorOf(index));
            filled.push_back(index);
            Write(*page, index);
        };
        book->SetDataCount(6); // before it is seen
        object.SetActive(true);
    }

    // The numbers on the pages that lie open.
    std::string Read(float half = 45) const {
        std::string numbers;
        for (const float x : {100 - half, 100 + half})
            for (const auto* page : book->GetComponentsInChildren<UIBookItem>())
                if (std::abs(page->transform->GetPosition().x - x) < 1) numbers += page->GetComponentInChildren<UI::Text>()->GetText();
        return numbers;
    }

private:
    std::vector<Ref<SceneObject>> pages; // templates
};

// Releasing the leaf before the fold at x = 100 lets it fall back; releasing it beyond the fold
// turns it. The calls made while the finger is down must change nothing.
TEST_F(BookTest, AFingerTurnsALeaf) {
    Frame::Run();
    EXPECT_EQ(Read(), "12");
    Touch(TouchPhase::Began, {185, 50});
    for (const float x : {160.0f, 140.0f, 125.0f}) Touch(TouchPhase::Moved, {x, 50});
    ExpectPicture("Book");
    book->StartRightAni(); // the finger has it
    book->StartLeftAni();
    Touch(TouchPhase::Ended, {125, 50});
    Run(1);
    EXPECT_EQ(Read(), "12") << "not past the middle";
    const auto turn = [](float from, float to) {
        Touch(TouchPhase::Began, {from, 50});
        Touch(TouchPhase::Moved, {(from + to) / 2, 50});
        Touch(TouchPhase::Moved, {to, 50});
        Touch(TouchPhase::Ended, {to, 50});
    };
    // From 185 to 80 crosses the fold and goes one leaf forward.
    turn(185, 80);
    EXPECT_EQ(Read(), "34");
    turn(185, 80);
    turn(185, 80); // there are no more
    EXPECT_EQ(Read(), "56");
    turn(20, 150);
    EXPECT_EQ(Read(), "34");
    EXPECT_EQ(book->GetComponentsInChildren<UIBookItem>().size(), 5u) << "pages are used again";
    book->GetComponent<RectTransform>()->SetSizeDelta({160, 100});
    Frame::Run();
    // The book is now 160 wide, so its pages have their middles 40 from the fold.
    EXPECT_EQ(Read(40), "34");
}

// A second camera with the tag UICamera stands far away from the canvas. Touches on the book must
// still be measured in the right place.
TEST_F(BookTest, AFingerTurnsALeafBesideWindowsWithACameraOfTheirOwn) {
    SceneObject& eye = *SceneObject::Make("Eye");
    eye.tag = "UICamera";
    eye.AddComponent<Camera>()->transform->SetPosition({0, 1000, 0});
    const Ref<SceneObject> former = book->sceneObject;
    const auto refresh = book->CellRefresh;
    // The book is made anew so that it starts up with the other camera already present. The old
    // object and its callback are taken first, because this line overwrites the pointer they are
    // reached through.
    book = Instantiate(Ref<UIBookList>(book), canvas.transform).Get();
    DestroyNow(former.Get());
    book->CellRefresh = refresh;
    book->SetDataCount(6);
    Touch(TouchPhase::Began, {185, 50});
    Touch(TouchPhase::Moved, {130, 50});
    Touch(TouchPhase::Moved, {80, 50});
    Touch(TouchPhase::Ended, {80, 50});
    EXPECT_EQ(Read(), "34");
}

TEST_F(BookTest, ALeafTurnsWhileItsWindowGrows) {
    // Scale zero, as in a window that opens by growing. The turn starts at this scale, and the
    // check at the end makes sure that no page keeps a wrong scale from it.
    book->transform->SetLocalScale({});
    book->StartRightAni();
    Run(0.1f);
    book->transform->SetLocalScale(Vector3::one);
    Run(0.1f);
    // After 0.2 of 0.5 seconds, page 1 lies on the left, pages 4 and 2 share the right side, and
    // the leaf between is near neither place.
    EXPECT_EQ(Read(), "142") << "the covered page lies over the next one";
    Run(0.4f);
    EXPECT_EQ(Read(), "34");
    for (const auto* page : book->GetComponentsInChildren<UIBookItem>()) EXPECT_EQ(page->transform->GetLossyScale(), Vector3::one);
}

// The callback calls back into the book while it is being filled: page 2 starts a turn, the turn
// fills page 3, and page 3 cuts the book to two pages. Filling page 2 again asks for another turn,
// but there is no page 3 to go to, so it ends with 1 and 2 open.
TEST_F(BookTest, WhoFillsAPageMayTurnAndOpenTheBook) {
    static UIBookList* filledBook;
    filledBook = book;
    book->CellRefresh = [](SceneObject* page, int index, int) {
        Write(*page, index);
        if (index == 2) filledBook->StartRightAni();
        if (index == 3) filledBook->SetDataCount(2);
    };
    book->SetDataCount(6);
    Run(1);
    EXPECT_EQ(Read(), "12");
}

// While a leaf turns by itself, further calls and touches are ignored, whereas ChangeIndex and
// switching the book off break the turn off.
TEST_F(BookTest, ATurnHasOneOwner) {
    book->StartRightAni();
    Run(0.2f);
    book->StartRightAni();
    Touch(TouchPhase::Began, {20, 50});
    Touch(TouchPhase::Moved, {100, 50});
    Touch(TouchPhase::Ended, {150, 50});
    Run(0.3f);
    EXPECT_EQ(Read(), "34") << "half a second after the first call";
    book->StartRightAni();
    Run(0.2f);
    book->ChangeIndex(4);
    Run(0.5f);
    // Had the turn gone on, pages 5 and 6 would lie open.
    EXPECT_EQ(Read(), "34");
    Touch(TouchPhase::Began, {20, 50});
    Touch(TouchPhase::Moved, {150, 50});
    book->sceneObject->SetActive(false);
    book->sceneObject->SetActive(true);
    Touch(TouchPhase::Ended, {150, 50});
    // The drag had passed the fold, so its release would have shown 1 and 2. Switching the book
    // off has dropped it, and the turn that follows shows that the book is not still waiting for
    // that finger.
    EXPECT_EQ(Read(), "34");
    book->StartLeftAni();
    Run(0.6f);
    EXPECT_EQ(Read(), "12");
}

// An accordion.

struct AccordionTest : ListWidgetTest {
    std::vector<AccordionElement*> headers;
    UI::ScrollRect* view;

    // Headers of 20 with panels of 3 x 15 and gaps of 5, in a view that is 100 high.
    void Open(Accordion::Transition transition, float seconds, int openSection = -1) {
        view = &Make<UI::ScrollRect>(canvas, {20, 10, 160, 100});
        view->sceneObject->AddComponent<UI::RectMask2D>();
        auto& accordion = *view->sceneObject->AddComponent<Accordion>();
        accordion.transitionType = transition;
        accordion.transitionDuration = seconds;
        auto& group = *view->sceneObject->AddComponent<UI::ToggleGroup>();
        // Lets all sections be closed, which is how most of these tests start, and lets an open
        // one be switched off.
        group.allowSwitchOff = true;
        RectTransform& list = MakeRect(*view, {}, "Sections");
        list.SetAnchorMin({0, 1});
        list.SetAnchorMax({1, 1});
        list.SetPivot({0.5f, 1});
        list.SetSizeDelta({});
        list.SetAnchoredPosition({});
        StackBelow(list).SetSpacing(2);
        list.sceneObject->AddComponent<UI::ContentSizeFitter>()->SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
        view->SetContent(&list);
        for (int i = 0; i < 4; ++i) {
            SceneObject& header = *SceneObject::Make("Header", &list);
            // A header stays inactive until its panel, group and state are set. A section that is
            // on from the start thus wakes up open, without a change to animate.
            header.SetActive(false);
            header.AddComponent<UI::Image>()->SetColor({0.3f + 0.2f * static_cast<float>(i), 0.7f, 1, 1});
            header.AddComponent<UI::LayoutElement>()->SetPreferredHeight(20);
            SceneObject& panel = *SceneObject::Make("Panel", &list);
            panel.AddComponent<RectTransform>();
            StackBelow(panel).SetSpacing(5);
            panel.AddComponent<UI::RectMask2D>();
            for (int line = 0; line < 3; ++line) {
                SceneObject& text = *SceneObject::Make("Line", panel.transform);
                text.AddComponent<UI::Image>()->SetColor({1, 1, 0.6f + 0.2f * static_cast<float>(line), 1});
                text.AddComponent<UI::LayoutElement>()->SetPreferredHeight(15);
            }
            headers.push_back(header.AddComponent<AccordionElement>());
            headers.back()->content = panel.AddComponent<UI::LayoutElement>();
            headers.back()->SetGroup(&group);
            headers.back()->SetIsOn(i == openSection);
            header.SetActive(true);
        }
        // Lets the layout run once, so that heights can be read afterwards.
        Frame::Run();
    }
    static UI::VerticalLayoutGroup& StackBelow(const Component& parent) { return StackBelow(*parent.sceneObject); }
    static UI::VerticalLayoutGroup& StackBelow(SceneObject& parent) {
        auto& group = *parent.AddComponent<UI::VerticalLayoutGroup>();
        group.SetChildForceExpandHeight(false);
        return group;
    }
    // The height as laid out, not as asked for, so a frame has to run after a change before it is
    // up to date.
    float HeightOf(size_t section) const { return headers[section]->content->GetRectTransform()->GetRect().height; }
    bool IsOpen(size_t section) const { return headers[section]->content->sceneObject->IsActiveInHierarchy(); }
};

TEST_F(AccordionTest, SectionsOpenInTime) {
    Open(Accordion::Transition::Tween, 0.3f);
    EXPECT_FALSE(IsOpen(0) || IsOpen(3));
    // Four headers of 20 and three gaps of 2. Closed panels are inactive and take up neither
    // height nor a gap.
    EXPECT_FLOAT_EQ(view->GetContent()->GetRect().height, 86);
    headers[1]->SetIsOn(true);
    Run(0.18f);
    EXPECT_NEAR(HeightOf(1), 55 / 2.0f, 4);
    ExpectPicture("Accordion");
    Run(1);
    EXPECT_FLOAT_EQ(HeightOf(1), 55);
    RectTransform& line = static_cast<RectTransform&>(*headers[1]->content->transform->GetChild(0));
    for (const float height : {35.0f, 15.0f}) { // a text that changes
        line.GetComponent<UI::LayoutElement>()->SetPreferredHeight(height);
        Frame::Run();
        // An open section must follow its content both up and down: two lines of 15 and two gaps
        // of 5 make 40, plus the changed line.
        EXPECT_FLOAT_EQ(HeightOf(1), 40 + height);
    }
    headers[3]->SetIsOn(true);
    Run(1);
    EXPECT_FLOAT_EQ(HeightOf(3), 55);
    // Opening section 3 closes section 1 through the group. The content is then 86 + 55 + 2 = 143
    // high in a view of 100, and 0 is its lower end.
    EXPECT_NEAR(view->GetVerticalNormalizedPosition(), 0, 0.01f) << "its end can be seen";
    headers[0]->SetIsOn(true);
    Run(1);
    EXPECT_TRUE(IsOpen(0));
    EXPECT_FALSE(IsOpen(3));
    EXPECT_NEAR(view->GetVerticalNormalizedPosition(), 1, 0.01f);
}

TEST_F(AccordionTest, TheEndOfASectionIsSeenAlthoughOneBelowItCloses) {
    Open(Accordion::Transition::Tween, 0.3f, 3);
    headers[2]->SetIsOn(true);
    Run(1);
    // Three headers, three gaps of 2 and the panel put the end of section 2 at 60 + 6 + 55 = 121,
    // so scrolling by 21 just shows it. The target may not be worked out from the height section 3
    // still has while it closes.
    EXPECT_NEAR(view->GetContent()->GetAnchoredPosition().y, 121 - 100, 0.1f);
}

// A section that is on when the window opens has its full height after one frame; Refresh then
// plays the opening from the start.
TEST_F(AccordionTest, ANewWindowShowsItsSectionsAsTheyAre) {
    Open(Accordion::Transition::Tween, 0.3f, 2);
    EXPECT_FALSE(IsOpen(0));
    EXPECT_FLOAT_EQ(HeightOf(2), 55);
    headers[2]->Refresh();
    Run(0.18f);
    EXPECT_NEAR(HeightOf(2), 55 / 2.0f, 4) << "opens again";
}

// A tween of 0 seconds must behave like the instant transition, without dividing by its duration
// or waiting for it.
TEST_F(AccordionTest, SectionsOpenAtOnce) {
    for (const auto transition : {Accordion::Transition::Instant, Accordion::Transition::Tween}) {
        // Open appends its headers, so without this the second round would test the first
        // accordion again.
        headers.clear();
        Open(transition, 0);
        headers[1]->SetIsOn(true);
        Frame::Run();
        EXPECT_FLOAT_EQ(HeightOf(1), 55);
        headers[1]->SetIsOn(false);
        // Closing is checked before another frame runs, so it has to take effect within the call.
        EXPECT_FALSE(IsOpen(1));
        EXPECT_EQ(headers[1]->content->GetPreferredHeight(), 0);
    }
}

} // namespace
