/*
 * Drives scrolling lists frame by frame, at fixed frame rates and with simulated touches, and
 * checks where they come to rest, which cells exist and which were filled. A list is built on an
 * inactive object, set up by an `author` function, given a delegate and only then activated, so it
 * wakes complete. The delegates read `rowCount` whenever they are asked and append each filled
 * index to `filled`; a test changes the first, reloads, and looks at the second. Both are global
 * so that lambdas without captures can reach them. The first half covers `TarvelScroller`, the
 * next the `ListView` family, and the last the components that turn pages on either.
 */
#include "support/pictures/UiTest.h"

#include "assets/pools/Pools.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "ui/lists/ListDelegates.h"
#include "ui/lists/ListPages.h"

using namespace Kestrom;
using namespace Client;

namespace {

// A new value shows only after the list has asked again, so tests reload after changing it.
int rowCount;
std::vector<int> filled; // rows, since the test last looked

// Each test gets a fresh canvas and a row template of 100 x 20, with `rowCount` back at 2000 and
// `filled` empty, so that nothing carries over from the test before.
struct ListTest : UiTest {
    Canvas& canvas = MakeCanvas();
    const Ref<SceneObject> row = New<SceneObject>("Row");

    ListTest() {
        rowCount = 2000;
        filled.clear();
        row->AddComponent<RectTransform>()->SetSizeDelta({100, 20});
        row->AddComponent<ListViewCell>()->cellIdentifier = "row";
        row->AddComponent<UI::Image>();
        At(60);
    }
    ~ListTest() override {
        // The frame rate is global and outlives the fixture, so it is set back whatever a test has
        // chosen.
        At(50);
        Pools::Forget(); // its rows, or they would be missed there
    }

    static void At(int framerate) { Time::captureFramerate = framerate; }
    static void Run(float seconds) {
        // Time is turned into whole frames at the current rate: 0.2 seconds are 3 frames at 15 and
        // 12 at 60. Call `At` first if the rate has to change.
        for (int frames = Maths::RoundToInt(seconds * static_cast<float>(Time::captureFramerate)); frames > 0; --frames) Frame::Run();
    }

    // 100 wide and 200 high, of rows that are 20 high if they are not told otherwise.
    TarvelScroller& MakeScroller(void (*author)(TarvelScroller& scroller) = [](TarvelScroller&) {}) const {
        auto& view = Make<UI::ScrollRect>(canvas, {0, 0, 100, 200});
        SceneObject& object = *view.sceneObject;
        // The scroller must not wake before the author and the delegate have set it up.
        object.SetActive(false);
        auto& scroller = *object.AddComponent<TarvelScroller>();
        author(scroller);
        // An author may have added the delegate already, to set its `CellSizeDel` before the first
        // layout; a second one must not be added beside it.
        auto& delegate = *object.GetOrAddComponent<ListViewSimpleDelegate>();
        delegate.SetCellPrefab(row->GetComponent<ListViewCell>());
        delegate.NumberOfCellsDel = [] { return rowCount; };
        delegate.CellRefreshDel = [](ListViewCell*, int dataIndex, int) { filled.push_back(dataIndex); };
        object.SetActive(true);
        // The first frame lays out the rows, so a new list of 200 has already filled rows 0 to 9
        // when the caller gets it.
        Frame::Run();
        return scroller;
    }
    // A hidden window, in which the list gets what a head of 40 leaves.
    RectTransform& PutIntoWindow(const Component& list, const Vector2& size) const {
        RectTransform& window = MakeRect(canvas, {0, 0, size.x, size.y});
        window.sceneObject->SetActive(false);
        // With forced expansion the head would take a share of the spare height too. As it is, a
        // window of 340 leaves 300 for the list.
        window.sceneObject->AddComponent<UI::VerticalLayoutGroup>()->SetChildForceExpandHeight(false);
        MakeRect(window, {}).sceneObject->AddComponent<UI::LayoutElement>()->SetPreferredHeight(40);
        list.transform->SetParent(&window, false);
        list.sceneObject->AddComponent<UI::LayoutElement>()->SetFlexibleHeight(1);
        return window;
    }
    static std::vector<TarvelScrollerCellView*> RowsOf(const TarvelScroller& scroller) {
        // Tests take the front as the topmost row and the back as the lowest, so they depend on
        // the children being in that order.
        return scroller.GetComponentsInChildren<TarvelScrollerCellView>();
    }
    // Rows lie side by side, and cover the view.
    static void ExpectNoGaps(const TarvelScroller& scroller) {
        const auto rows = RowsOf(scroller);
        // Corner 1 is a row's upper left and corner 0 its lower left, in a view that reaches from
        // 0 up to 200. Each top must meet the bottom before it, less the spacing. An empty list
        // fails as well, since `end` then stays at 200.
        float end = 200;
        for (const auto* one : rows) {
            const auto corners = one->GetComponent<RectTransform>()->GetWorldCorners();
            if (one == rows.front())
                EXPECT_GE(corners[1].y, 199.9f - scroller.spacing);
            else
                EXPECT_NEAR(corners[1].y, end - scroller.spacing, 0.01f);
            end = corners[0].y;
        }
        EXPECT_LE(end, 0.1f);
        // Only the rows in view and two more may exist: 12 without spacing, 10 with a spacing of
        // 5.
        EXPECT_LE(rows.size(), 200 / (20 + scroller.spacing) + 2);
    }
};

TEST_F(ListTest, AFlingEndsAtTheSameRowHoweverLongFramesTake) {
    TarvelScroller& scroller = MakeScroller();
    for (const float speed : {700.0f, 3000.0f, 12000.0f}) {
        std::vector<float> ends;
        for (const int framerate : {15, 60}) {
            At(framerate);
            scroller.SetScrollPosition(1000);
            scroller.SetLinearVelocity(speed);
            // Six seconds at either rate, 90 frames or 360, which is long enough for the fastest
            // fling to stop.
            for (int i = 0; i < 6 * framerate; ++i) {
                Frame::Run();
                if (i % 5 == 0) ExpectNoGaps(scroller);
            }
            EXPECT_EQ(scroller.GetLinearVelocity(), 0);
            ends.push_back(scroller.GetScrollPosition());
        }
        // The fling has to go some way, or two lists that never moved would agree as well. At a
        // speed of 3000 it must pass 2000.
        EXPECT_GT(ends[0], 1000 + speed / 3);
        EXPECT_NEAR(ends[0], ends[1], 1) << speed;
    }
}

// Settings shared by the snapping tests: below a speed of 200 the list is taken over by a tween
// that lasts 0.2 seconds. A speed of 150 thus snaps nearly at once, while 3000 has to slow down
// first.
void Snaps(TarvelScroller& scroller) {
    scroller.snapping = true;
    scroller.snapVelocityThreshold = 200;
    scroller.snapTweenType = TarvelScroller::TweenType::easeInOutQuad;
    scroller.snapTweenTime = 0.2f;
}

TEST_F(ListTest, ASnappingListEndsAtTheSameRowHoweverLongFramesTake) {
    for (const bool toCentre : {false, true}) {
        TarvelScroller& scroller = MakeScroller(&Snaps);
        scroller.snapJumpToCenter = toCentre;
        // The speeds begin below the snap threshold of 200 and go far beyond it, so both an
        // immediate snap and one after a long fling are compared.
        for (float speed = 100; speed < 3000; speed += 83) {
            std::vector<float> ends;
            for (const int framerate : {15, 60}) {
                At(framerate);
                // This lies 3 past the edge of row 50, so the list has to correct itself even
                // before it is flung.
                scroller.SetScrollPosition(1003);
                Run(0.2f);
                scroller.SetLinearVelocity(speed);
                Run(4);
                ends.push_back(scroller.GetScrollPosition());
            }
            EXPECT_NEAR(std::remainder(ends[0], 20), 0, 0.01f);
            EXPECT_NEAR(ends[0], ends[1], 0.01f) << speed;
        }
        // The finished list would otherwise stay active on the same canvas as the next one.
        scroller.sceneObject->SetActive(false);
    }
}

TEST_F(ListTest, SnapsToTheRowInTheMiddle) {
    TarvelScroller& scroller = MakeScroller([](TarvelScroller& list) {
        Snaps(list);
        list.snapJumpToCenter = true;
        list.GetComponent<RectTransform>()->SetSizeDelta({100, 60}); // three rows
    });
    // Static, so that the callback can write it without a capture.
    static int middle;
    scroller.snapJumpToCenterScrolled = [](TarvelScroller*, int index) { middle = index; };
    // At 140 the view of 60 has its middle at 170, the centre of row 8, which reaches from 160 to
    // 180. The other two positions are 7 away, less than half a row, and must end there too.
    for (const float position : {140.0f, 133.0f, 147.0f}) {
        scroller.SetScrollPosition(position);
        Frame::Run();
        scroller.Snap();
        Run(0.3f);
        EXPECT_EQ(scroller.GetScrollPosition(), 140) << "from " << position;
        EXPECT_EQ(middle, 8);
    }
    scroller.GetComponent<RectTransform>()->SetPivot({0.5f, 1}); // the first row is the nearest now
    scroller.SetScrollPosition(0);
    Frame::Run();
    scroller.Snap();
    Run(0.3f);
    EXPECT_EQ(scroller.GetScrollPosition(), 0);
    EXPECT_EQ(middle, 0);
}

TEST_F(ListTest, AListClosedWhileItMovesWorksWhenOpenedAgain) {
    TarvelScroller& scroller = MakeScroller(&Snaps);
    static int arrived;
    arrived = 0;
    // Closes the list for half a second and opens it for another half. Whatever was going on, it
    // must then rest on the edge of a row, with the inertia that a tween had switched off given
    // back.
    const auto close = [&] {
        scroller.sceneObject->SetActive(false);
        Run(0.5f);
        scroller.sceneObject->SetActive(true);
        Run(0.5f);
        ExpectNoGaps(scroller);
        EXPECT_NEAR(std::remainder(scroller.GetScrollPosition(), 20), 0, 0.01f);
        EXPECT_TRUE(scroller.GetScrollRect()->inertia);
    };
    scroller.SetLinearVelocity(3000);
    Run(0.3f);
    close(); // in mid-fling
    scroller.SetScrollPosition(1007);
    // Slower than the threshold, so the snap begins at once. That inertia is off after 0.1 seconds
    // shows that the list is really closed in the middle of it.
    scroller.SetLinearVelocity(150);
    Run(0.1f);
    EXPECT_FALSE(scroller.GetScrollRect()->inertia);
    close(); // in mid-snap
    // The jump takes 0.5 seconds and is closed after 0.1. It must still reach 500 * 20 = 10000,
    // and its callback must run exactly once.
    scroller.JumpToDataIndex(500, 0, 0, false, TarvelScroller::TweenType::linear, 0.5f, [] { ++arrived; });
    Run(0.1f);
    close(); // in mid-jump
    EXPECT_EQ(scroller.GetScrollPosition(), 10000);
    EXPECT_EQ(arrived, 1);
    // A last fling shows that the list can still be moved freely: it has to go at least 1000
    // beyond the jump's target.
    scroller.SetLinearVelocity(3000);
    Run(4);
    EXPECT_GT(scroller.GetScrollPosition(), 11000);
}

TEST_F(ListTest, ANewJumpTakesOver) {
    TarvelScroller& scroller = MakeScroller();
    static std::string told;
    told.clear();
    using TweenType = TarvelScroller::TweenType;
    // Writes starts, ends and callbacks into one string, so that their order can be compared and
    // not just their number.
    scroller.scrollerTweeningChanged = [](TarvelScroller*, bool is) { told += is ? "moves " : "rests "; };
    scroller.JumpToDataIndex(1000, 0, 0, false, TweenType::easeOutQuad, 1, [] { told += "first "; });
    Run(0.5f);
    // The first jump is half done. Its callback and its end are reported before the second one
    // starts, so whoever waits for a jump is not left waiting when another takes over.
    scroller.JumpToDataIndex(10, 0, 0, false, TweenType::spring, 0.2f, [] { told += "second "; });
    Run(2);
    EXPECT_EQ(scroller.GetScrollPosition(), 200);
    EXPECT_EQ(told, "moves first rests moves second rests ");
    scroller.JumpToDataIndex(1000, 0, 0, false, TweenType::linear, 1);
    Run(0.5f);
    // A reload in mid-jump ends the jump, and the list stays at the start instead of being carried
    // on to row 1000.
    scroller.ReloadData(); // with the wares of another tab
    Run(1);
    EXPECT_EQ(scroller.GetScrollPosition(), 0);
    // Row 5000 does not exist, so the list stops at its end: 2000 rows of 20 are 40000, less the
    // view of 200 makes 39800.
    scroller.JumpToDataIndex(5000, 0, 0, true, TweenType::immediate, 0, {}, true);
    EXPECT_EQ(scroller.GetScrollPosition(), 2000 * 20 - 200);
    // The two halves put the middle of the row at the middle of the view: 2000 + 10 - 100 = 1910.
    scroller.JumpToDataIndex(100, 0.5f, 0.5f, false);
    EXPECT_EQ(scroller.GetScrollPosition(), 100 * 20 + 10 - 100);
    // Half of the time has to bring it about half of the way, from 1910 to near 2955, and the full
    // time exactly to 4000. An unknown type thus still moves and still ends.
    scroller.JumpToDataIndex(200, 0, 0, false, static_cast<TweenType>(99), 0.2f); // no such type
    Run(0.1f);
    EXPECT_NEAR(scroller.GetScrollPosition(), 3000, 200);
    Run(0.2f);
    EXPECT_EQ(scroller.GetScrollPosition(), 200 * 20);
}

TEST_F(ListTest, RowsAreFilledOnlyWhenTheyComeIntoView) {
    TarvelScroller& scroller = MakeScroller();
    // Ten rows of 20 cover the view of 200 exactly, so none is made in advance.
    EXPECT_EQ(std::exchange(filled, {}).size(), 10u);
    // Moved by 5, the view reaches from 5 to 205, and row 10 shows its first 5 units.
    scroller.SetScrollPosition(5);
    Frame::Run();
    EXPECT_EQ(std::exchange(filled, {}), (std::vector{10}));
    const auto before = RowsOf(scroller);
    // The view now reaches from 25 to 225. Row 0 has left and row 11, from 220 on, has come; rows
    // 1 to 10 must not be filled again.
    scroller.SetScrollPosition(25);
    Frame::Run();
    EXPECT_EQ(std::exchange(filled, {}), (std::vector{11})); // in the object of row 0, which is back in the view at once
    EXPECT_EQ(RowsOf(scroller).back(), before.front());
    rowCount = 2001; // more below does not move who reads above
    scroller.RefreshAndReloadActiveCellViews(true);
    EXPECT_EQ(scroller.GetScrollPosition(), 25);
    // A factor of 1 reloads at the end of the list, where the row that was just added has index
    // 2000.
    scroller.ReloadData(1);
    Frame::Run();
    EXPECT_EQ(RowsOf(scroller).back()->dataIndex, 2000);
    ExpectNoGaps(scroller);
    // Even the same delegate counts as new data when it is set again.
    scroller.SetDelegate(scroller.GetComponent<ListViewSimpleDelegate>());
    Frame::Run();
    EXPECT_EQ(scroller.GetScrollPosition(), 0) << "other data are read from the start";
    filled.clear();
    // Unlike scrolling, a refresh fills every row in view again, even though none has moved.
    scroller.RefreshActiveCellViews();
    EXPECT_EQ(filled.size(), RowsOf(scroller).size());
    rowCount = 0;
    scroller.ReloadData();
    Frame::Run();
    EXPECT_TRUE(RowsOf(scroller).empty());
    // With no rows there is nothing to jump or snap to; both calls have to leave the list at 0.
    scroller.JumpToDataIndexForce(3);
    scroller.Snap();
    EXPECT_EQ(scroller.GetScrollPosition(), 0);
}

TEST_F(ListTest, ATemplateHasRowsOfItsOwnUnlessItsAuthorLetsOthersHaveThem) {
    const Ref<SceneObject> letter = Instantiate(row);
    // With a common identifier the rows already made from the first template serve the second one
    // too, so their names begin with "Row". With an empty one they are not shared, and new ones
    // are made from the letter.
    for (const auto& [identifier, rows] : {std::pair("row", "Row"), {"", "Letter"}}) {
        for (const auto& made : {row, letter}) made->GetComponent<ListViewCell>()->cellIdentifier = identifier;
        // A made row's name begins with that of its template, so the prefix tells where it came
        // from.
        row->SetName("Row");
        letter->SetName("Letter");
        TarvelScroller& scroller = MakeScroller();
        scroller.GetComponent<ListViewSimpleDelegate>()->SetCellPrefab(letter->GetComponent<ListViewCell>());
        scroller.ReloadData();
        for (const auto* one : RowsOf(scroller)) EXPECT_TRUE(one->GetName().starts_with(rows)) << one->GetName();
    }
}

TEST_F(ListTest, RowsGoWithTheirTemplate) {
    TarvelScroller& scroller = MakeScroller();
    // Counts every child of the content, also those put aside for later use, while `RowsOf` gives
    // the rows on show.
    const auto countRows = [&] { return scroller.GetScrollRect()->GetContent()->GetChildCount(); };
    const int before = countRows();
    const size_t seen = RowsOf(scroller).size();
    for (int i = 0; i < 5; ++i) {
        const Ref<SceneObject> letter = Instantiate(row);
        // An empty identifier gives each of the five templates rows of its own, so they would pile
        // up if they outlived their template.
        letter->GetComponent<ListViewCell>()->cellIdentifier = "";
        scroller.GetComponent<ListViewSimpleDelegate>()->SetCellPrefab(letter->GetComponent<ListViewCell>());
        scroller.ReloadData();
        EXPECT_EQ(RowsOf(scroller).size(), seen) << "none of the last one shows under them";
        DestroyNow(letter.Get());
        Frame::Run();
    }
    EXPECT_LE(countRows(), 3 * before) << "those of the last one, and of the first, which is still there";
}

TEST_F(ListTest, AListGoesOnAfterANumberThatIsNone) {
    TarvelScroller& scroller = MakeScroller();
    const auto moveTo = [](TarvelScroller& list) { list.SetScrollPosition(NAN); };
    const auto reload = [](TarvelScroller& list) { list.ReloadData(NAN); };
    const auto jump = [](TarvelScroller& list) { list.JumpToDataIndex(30, NAN); };
    const auto push = [](TarvelScroller& list) { list.SetVelocity({NAN, NAN}); };
    // The plus turns each lambda into a plain function pointer, which gives the list one common
    // type.
    for (void (*const make)(TarvelScroller&) : {+moveTo, +reload, +jump, +push}) {
        // Each pass begins from a finite position, so that one bad number cannot hide what the
        // next one does.
        scroller.SetScrollPosition(350);
        Frame::Run();
        make(scroller);
        Run(0.1f);
        ExpectNoGaps(scroller);
        EXPECT_FALSE(scroller.IsScrolling());
    }
    // Four calls were given a bad number, yet just one complaint may come of them.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    // Row sizes are kept per row, so a count this large must be refused by an exception before
    // anything is set aside for it.
    rowCount = std::numeric_limits<int>::max();
    EXPECT_THROW(scroller.ReloadData(), std::out_of_range) << "would take all memory";
}

TEST_F(ListTest, AListKnowsItsSizeWhenItsWindowOpens) {
    TarvelScroller& scroller = MakeScroller();
    RectTransform& window = PutIntoWindow(scroller, {100, 340});
    window.sceneObject->SetActive(true);
    // No frame has run since the window opened, so the list must find its height of 300 by itself.
    // With the 200 it was made with, the end would be at 39800 and not at 39700.
    scroller.ReloadData(1);
    EXPECT_EQ(scroller.GetScrollPosition(), 2000 * 20 - 300);
    scroller.JumpToDataIndex(100, 0.5f, 0, false);
    EXPECT_EQ(scroller.GetScrollPosition(), 2000 - 150);
    Frame::Run();
    filled.clear();
    // The heights leave 100 and 500 for the list. From 1850 on, that shows rows 92 to 97, which
    // are 6, and then rows 92 to 117, which are 26.
    for (const auto& [height, rows] : {std::pair(140.0f, 6u), {540.0f, 26u}}) { // the device is turned
        window.SetSizeDelta({100, height});
        Frame::Run();
        EXPECT_EQ(scroller.GetScrollPosition(), 1850);
        EXPECT_EQ(RowsOf(scroller).size(), rows);
    }
    EXPECT_EQ(filled.size(), 20u) << "the rows that were in view stay as they are";
    scroller.ReloadData(1);
    // The list grows from 500 to 600 while it stands at its end, so the position has to go back
    // from 39500 to 39400.
    window.SetSizeDelta({100, 640});
    Frame::Run();
    EXPECT_EQ(scroller.GetScrollPosition(), 2000 * 20 - 600) << "nothing lies below the last row";
}

TEST_F(ListTest, AListGoesWhereItWasSentBeforeItWasSeen) {
    const auto sendTo = [&](void (*send)(TarvelScroller&)) {
        // The canvas is hidden first, so the list has neither woken nor been laid out when the
        // request reaches it.
        canvas.sceneObject->SetActive(false);
        TarvelScroller& scroller = MakeScroller();
        send(scroller);
        canvas.sceneObject->SetActive(true);
        Frame::Run();
        return scroller.GetScrollPosition();
    };
    EXPECT_EQ(sendTo([](TarvelScroller& list) { list.JumpToDataIndex(50); }), 1000);
    EXPECT_EQ(sendTo([](TarvelScroller& list) { list.SetScrollPosition(70); }), 70);
    // The later call wins: a reload without a factor means the start and drops the jump that was
    // waiting.
    EXPECT_EQ(sendTo([](TarvelScroller& list) {
                  list.JumpToDataIndex(50);
                  list.ReloadData();
              }),
              0);
    const auto sendToPage = [](TarvelScroller& list) {
        auto& pages = *list.sceneObject->AddComponent<ListViewPageScroll>();
        pages.pageToggles.resize(2);
        // Two toggles make two pages, 0 and 1, so a jump to page 2 is ignored until the count is
        // 3.
        pages.JumpToPageImmidate(2);
        EXPECT_EQ(pages.GetNowPage(), 0);
        pages.SetPageCount(3);
        pages.JumpToPageImmidate(2);
    };
    // Page 2 begins at row 10, and 10 * 20 = 200.
    EXPECT_EQ(sendTo(sendToPage), 200);
    auto* pages = canvas.GetComponentInChildren<ListViewPageScroll>();
    pages->JumpToPageImmidate(3);
    EXPECT_EQ(pages->GetNowPage(), 2) << "there are still three pages";
}

TEST_F(ListTest, AListThatWakesLateInAFrameIsWhereItWasSent) {
    canvas.sceneObject->SetActive(false);
    TarvelScroller& scroller = MakeScroller();
    scroller.ReloadData(1);
    // The reference is weak because the callback stays registered after this test. Once the canvas
    // is gone it is null, and the callback does nothing.
    const auto wake = [window = WeakRef<SceneObject>(canvas.sceneObject)] { // also called in later tests
        if (window) window->SetActive(true);
    };
    Frame::At(Phase::Routines, "wake", wake);
    Frame::Run();
    // The list has woken in the middle of this very frame, and may not show its start for a frame
    // before it goes to the end.
    EXPECT_EQ(scroller.GetScrollPosition(), 2000 * 20 - 200);
}

TEST_F(ListTest, ACellsSizeMayAskForAReload) {
    static TarvelScroller* list;
    static bool isAsked;
    list = &MakeScroller(), isAsked = false;
    list->GetComponent<ListViewSimpleDelegate>()->CellSizeDel = [](int index) {
        // The reload is asked for while the sizes are still being collected. The exchange lets it
        // happen once, or each reload would cause another.
        if (index == 50 && !std::exchange(isAsked, true)) list->ReloadData();
        return 20.0f;
    };
    const float size = list->GetScrollSize();
    // Looks once right after the reload and once a frame later, so the size and the rows have to
    // be right at both times.
    for (int i = 0; i < 2; ++i) {
        i == 0 ? list->ReloadData() : Frame::Run();
        EXPECT_EQ(list->GetScrollSize(), size);
        ExpectNoGaps(*list);
    }
}

TEST_F(ListTest, ACellsSizeMayAskForAJump) {
    static TarvelScroller* list;
    MakeScroller([](TarvelScroller& scroller) {
        // Set here and not from the return value, since the sizes are already asked for while
        // `MakeScroller` is still running.
        list = &scroller;
        scroller.sceneObject->AddComponent<ListViewSimpleDelegate>()->CellSizeDel = [](int index) {
            // Each pass over the sizes begins with row 0 and so asks for this jump again. It must
            // not move the list, which is still being loaded and stays at 0.
            if (index == 0) list->JumpToDataIndex(1900, 0, 0.5f);
            return 20.0f;
        };
    });
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(list->GetScrollPosition(), 0);
        ExpectNoGaps(*list);
        list->ReloadData();
    }
}

TEST_F(ListTest, TheJumpThatASnapEndsMayEmptyTheList) {
    static TarvelScroller* list;
    for (const bool toCentre : {false, true}) {
        rowCount = 50;
        list = &MakeScroller(&Snaps);
        list->snapJumpToCenter = toCentre;
        // `Snap` ends this jump early, which runs its callback, which empties the list. The snap
        // then goes on with no rows left, and may leave neither a tween running nor the inertia
        // switched off.
        list->JumpToDataIndex(30, 0, 0, false, TarvelScroller::TweenType::linear, 1, [] { rowCount = 0, list->ReloadData(); });
        list->Snap();
        Run(0.3f);
        EXPECT_FALSE(list->IsTweening());
        EXPECT_TRUE(list->GetScrollRect()->inertia);
        EXPECT_TRUE(RowsOf(*list).empty());
    }
}

TEST_F(ListTest, AShortListRestsAtItsPivot) {
    rowCount = 3;
    // Three rows are 60 high in a view of 200. With a pivot of 1 they rest at the bottom, so the
    // last row ends at 0.
    TarvelScroller& scroller = MakeScroller([](TarvelScroller& list) { list.pivot = 1; });
    EXPECT_NEAR(RowsOf(scroller).back()->GetComponent<RectTransform>()->GetWorldCorners()[0].y, 0, 0.01f) << "in the first frame";
    // A list shorter than its view has nowhere to go, so the jump must keep all three rows in
    // sight.
    scroller.JumpToDataIndexForce(2, 0, 0, false);
    Frame::Run();
    EXPECT_EQ(RowsOf(scroller).size(), 3u);
    rowCount = 1;
    scroller.ReloadData(1);
    Frame::Run();
    EXPECT_NEAR(RowsOf(scroller).back()->GetComponent<RectTransform>()->GetWorldCorners()[0].y, 0, 0.01f);
}

TEST_F(ListTest, ALoopingListHasNoEnd) {
    rowCount = 4; // of which the view shows ten
    TarvelScroller& scroller = MakeScroller([](TarvelScroller& list) {
        // A round of four rows is 4 * (20 + 5) = 100 long, so a view of 200 has to show the same
        // row more than once.
        list.spacing = 5;
        list.SetLoop(true);
    });
    // Both directions are tried, as a fling can cross either end. One second at this speed covers
    // many rounds.
    for (const float speed : {4000.0f, -4000.0f}) {
        scroller.SetLinearVelocity(speed);
        for (int i = 0; i < 60; ++i) {
            Frame::Run();
            ExpectNoGaps(scroller);
        }
        EXPECT_GT(std::abs(scroller.GetLinearVelocity()), 300) << "the fling goes on across the ends";
    }
    const auto rows = RowsOf(scroller);
    // Data indices have to go on across the seam: after 3 comes (3 + 1) % 4 = 0.
    for (size_t i = 1; i < rows.size(); ++i) EXPECT_EQ(rows[i]->dataIndex, (rows[i - 1]->dataIndex + 1) % 4);
}

// A finger that drags slowly is not disturbed, and a list never snaps to where it cannot stay.
TEST_F(ListTest, SnappingWaitsForTheFinger) {
    // Fifteen rows are 300 high, so the list can move by 100 at most.
    rowCount = 15;
    TarvelScroller& scroller = MakeScroller([](TarvelScroller& list) {
        Snaps(list);
        // The halves make the list look for the row at the middle of the view and put that row's
        // centre there.
        list.snapWatchOffset = list.snapJumpToOffset = list.snapCellCenterOffset = 0.5f;
    });
    Touch(TouchPhase::Began, {50, 50});
    // One unit a move is slow enough for a snap, but the finger is down, so the list has to follow
    // it.
    for (int i = 1; i <= 60; ++i) Touch(TouchPhase::Moved, {50, 50 + static_cast<float>(i)});
    EXPECT_NEAR(scroller.GetScrollPosition(), 60, 15); // but for the threshold
    Touch(TouchPhase::Ended, {50, 110});
    Run(1);
    // A centred row leaves the position halfway between two edges. At 50, for example, the middle
    // of the view is 150, the centre of row 7.
    EXPECT_NEAR(std::remainder(scroller.GetScrollPosition(), 20), 10, 0.1f);
    scroller.SetLinearVelocity(2000);
    Run(3);
    // The next place with a centred row would be 110, which is beyond the end at 100. So the list
    // has to settle for 90, with row 9 in the middle, and must not try for ever.
    EXPECT_NEAR(scroller.GetScrollPosition(), 90, 0.1f);
    EXPECT_FALSE(scroller.IsTweening() || scroller.IsScrolling());
}

// List views.

template <class T> T& MakeList(const Canvas& canvas, const Rect& rect, SceneObject& cell, void (*author)(T& list)) {
    auto& view = UiTest::Make<UI::ScrollRect>(canvas, rect);
    SceneObject& object = *view.sceneObject;
    // As with the scroller, nothing may wake before the content, the author's settings and the
    // delegate are in place.
    object.SetActive(false);
    view.SetContent(&UiTest::MakeRect(view, {}, "Content"));
    T& list = *object.AddComponent<T>();
    author(list);
    auto& delegate = *object.AddComponent<PageViewSimpleDelegate>();
    delegate.cellPrefab = &cell;
    delegate.NumberOfCellsDel = [] { return rowCount; };
    delegate.CellRefreshDel = [](int index, SceneObject* made) {
        // The name records which index a cell shows, which is how `NamesOf` and the searches by
        // name recognise it.
        made->SetName(std::to_string(index));
        filled.push_back(index);
    };
    object.SetActive(true);
    list.Reload();
    return list;
}

std::string NamesOf(const ListView& list) {
    // Gives the shown indices in the list's own order, each followed by a space, so "0 1 " also
    // tells cell 1 from cell 10.
    std::string names;
    for (const SceneObject* cell : list.GetActiveCells()) names += cell->GetName() + " ";
    return names;
}

void Bag(GridView& list) { // three pages of 4 x 5
    // With a pitch of 20 + 5 = 25, four columns are 95 wide and five rows 120 high. That is just
    // the view most tests use, so it shows 20 cells.
    list.arrangeCount = 5;
    list.SetCellSize({20, 20});
    list.SetSpacing({5, 5});
}

TEST_F(ListTest, NewListsBeginAtTheirFirstCell) {
    rowCount = 60;
    row->SetActive(false); // as templates that lie in a window are
    // Static, because the authors are plain functions and can capture nothing.
    static ListView::ScrollDirectionEnum direction;
    for (const auto wanted : {ListView::ScrollDirectionEnum::Horizontal, ListView::ScrollDirectionEnum::Vertical}) {
        direction = wanted;
        const Rect place{0, 0, 95, 120};
        ListView* const lists[] = {
            &MakeList<GridView>(canvas, place, *row, [](GridView& list) { Bag(list), list.scrollDirection = direction; }),
            &MakeList<LinearView>(canvas, place, *row,
                                  [](LinearView& list) {
                                      list.scrollDirection = direction;
                                      list.GetCellSizeDel = [](int) { return Vector2{20, 20}; };
                                  }),
            &MakeList<PageView>(canvas, place, *row, [](PageView& list) {
                list.pageDirection = direction, list.pageSize = {60, 60};
            })};
        Frame::Run();
        for (ListView* list : lists) {
            EXPECT_EQ(NamesOf(*list).substr(0, 4), "0 1 ");
            // The template is inactive, so the list itself has to activate what it makes from it.
            EXPECT_TRUE(list->GetActiveCells().front()->IsActiveSelf());
            list->JumpToIndex(30);
            Frame::Run();
            // A page view puts 30 in its middle and shows a neighbour before it, so its first
            // active cell may be 29.
            EXPECT_NEAR(list->GetActiveCellsStartIndex(), 30, 1);
            list->JumpToIndex(0);
            Frame::Run();
            EXPECT_EQ(NamesOf(*list).substr(0, 4), "0 1 ");
        }
    }
}

TEST_F(ListTest, AListWithoutAContentSaysSoOnce) {
    rowCount = 3;
    GridView& list = MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, &Bag);
    RectTransform* content = list.GetScrollRect().GetContent();
    list.GetScrollRect().SetContent(nullptr);
    // Six frames go by without a content, and one complaint has to do for all of them.
    Run(0.1f);
    EXPECT_EQ(std::exchange(complaints, {}),
              (std::vector<std::string>{"[ListView]ScrollRect shows nothing, as its ScrollRect has no `content`"}));
    list.GetScrollRect().SetContent(content);
    // Giving the content back is enough; no reload is needed for the cells to show.
    Frame::Run();
    EXPECT_EQ(NamesOf(list), "0 1 2 ");
}

TEST_F(ListTest, WhatScriptsHaveForgottenIsToldOnce) {
    rowCount = 3;
    TarvelScroller& scroller = MakeScroller();
    auto* rows = scroller.GetComponent<ListViewSimpleDelegate>();
    rows->NumberOfCellsDel = nullptr;
    GridView& grid = MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, &Bag);
    grid.GetComponent<PageViewSimpleDelegate>()->NumberOfCellsDel = nullptr;
    MakeList<LinearView>(canvas, {0, 0, 95, 120}, *row, [](LinearView&) {});
    // Three rounds, so that a complaint made at each reload or in each frame would show up more
    // than once. The expected order is that in which the lists are asked.
    for (int i = 0; i < 3; ++i) {
        scroller.ReloadData(0);
        grid.Reload();
        Frame::Run();
    }
    EXPECT_EQ(std::exchange(complaints, {}),
              (std::vector<std::string>{"[ListViewSimpleDelegate]ScrollRect shows nothing, as it has no `NumberOfCellsDel`",
                                        "[PageViewSimpleDelegate]ScrollRect shows nothing, as it has no `NumberOfCellsDel`",
                                        "[ListView]ScrollRect shows nothing, as it has no `GetCellSizeDel`"}));

    rows->NumberOfCellsDel = [] { return rowCount; };
    rows->SetCellPrefab(nullptr);
    // A template that is not there is treated more sternly than a forgotten callback: the reload
    // throws, with the object's name in the message.
    try {
        scroller.ReloadData(0);
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "ScrollRect has no `CellPrefab`");
    }
}

TEST_F(ListTest, GridsShowTheCellsInView) {
    rowCount = 60;
    GridView& list = MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, &Bag);
    list.JumpToIndex(0);
    Frame::Run();
    EXPECT_EQ(NamesOf(list), "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 ");
    const auto& first = *list.GetActiveCells()[0]->GetComponent<RectTransform>();
    EXPECT_NEAR(first.GetWorldCorners()[0].x, 0, 0.01f);
    // Cell 22 stands in the column of 20 to 24. The whole column goes to the left edge, so the
    // list shows 20 to 39.
    list.JumpToIndex(22);
    Frame::Run();
    EXPECT_EQ(NamesOf(list), "20 21 22 23 24 25 26 27 28 29 30 31 32 33 34 35 36 37 38 39 ");
    // Twelve columns are 295 wide, which leaves 200 to move, but the last column begins at 275.
    // The jump has to end at the limit instead of striving for a place it cannot reach.
    list.JumpToIndex(59, 0, 1);
    Run(2);
    EXPECT_FALSE(list.IsJumping()) << "the last column cannot stand on the left";
    EXPECT_EQ(list.GetActiveCells().size(), 20u);
    // The list stands at its right end when it shrinks to one column, and has to be back at the
    // left edge within one frame.
    rowCount = 3;
    list.Reload();
    Frame::Run();
    EXPECT_NEAR(list.GetActiveCells()[0]->GetComponent<RectTransform>()->GetWorldCorners()[0].x, 0, 0.01f) << "at once";
    rowCount = 0;
    // Columns, cell size and spacing are all zero, so nothing that divides by the pitch or counts
    // up to the view's edge may fail or run on.
    list.arrangeCount = 0;
    list.SetCellSize({});
    list.SetSpacing({});
    list.Reload();
    Run(0.1f);
    EXPECT_EQ(NamesOf(list), "");
    rowCount = 1000;
    list.Reload();
    Run(0.1f);
    // Cells without a size all lie in view together, so without a limit a thousand of them would
    // be made.
    EXPECT_LE(list.GetActiveCells().size(), 97u);
}

TEST_F(ListTest, SnappingViewsEndAtTheSameCellHoweverLongFramesTake) {
    rowCount = 100;
    GridView& grid = MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, [](GridView& list) {
        Bag(list);
        list.snapping = true;
        list.arrangeCount = 1;
    });
    PageView& pages = MakeList<PageView>(canvas, {0, 130, 95, 50}, *row, [](PageView& list) {
        list.pageSize = {60, 40};
        list.spacing = 10;
        list.snapping = true;
        list.snapSpeed = 5;
    });
    for (ListView* list : {static_cast<ListView*>(&grid), static_cast<ListView*>(&pages)}) {
        // The distance between neighbours: 20 + 5 in the grid, which has a single row here, and 60
        // + 10 in the page view.
        const float pitch = list == &grid ? 25 : 70;
        for (float speed = 50; speed < 1500; speed += 61) {
            std::vector<float> ends;
            for (const int framerate : {15, 60}) {
                At(framerate);
                list->JumpToIndex(50);
                Frame::Run();
                list->GetScrollRect().velocity = {-speed, 0};
                Run(4);
                // The normalized position goes from 0 to 1 over what the content is wider than the
                // view. Multiplied by that, it becomes a distance that can be compared with the
                // pitch.
                const float range = list->GetScrollRect().GetContent()->GetRect().width - 95;
                ends.push_back(list->GetScrollRect().GetNormalizedPosition().x * range);
            }
            EXPECT_NEAR(std::remainder(ends[0], pitch), 0, 0.1f);
            EXPECT_NEAR(ends[0], ends[1], 0.1f) << speed;
        }
    }
    EXPECT_EQ(pages.GetActiveCells().size(), 3u);
    EXPECT_NEAR(pages.GetActiveCells()[1]->transform->GetLocalScale().x, 1, 0.01f);
    // A page shrinks with its distance from the middle. The neighbour is 70 away, which gives 1 /
    // (0.35 + 1), about 0.74.
    EXPECT_NEAR(pages.GetActiveCells()[0]->transform->GetLocalScale().x, 1 / (70.0f / 200 + 1), 0.01f);
    // Closed in mid-jump and in mid-snap.
    pages.JumpToIndex(90, 0, 0.2f);
    for (int i = 0; i < 2; ++i) {
        Run(0.5f);
        pages.sceneObject->SetActive(false);
        Run(0.5f);
        pages.sceneObject->SetActive(true);
        Run(4);
        EXPECT_EQ(pages.GetActiveCellsMiddleIndex(), 90);
        RectTransform& content = *pages.GetScrollRect().GetContent();
        // Pushed by 30, less than half the pitch of 70, so page 90 is still the nearest and the
        // second pass has to bring it back.
        content.SetAnchoredPosition(content.GetAnchoredPosition() + Vector2{30, 0});
    }
}

TEST_F(ListTest, PagesHaveTheirSizesInAWindowThatGrows) {
    rowCount = 9;
    PageView& pages = MakeList<PageView>(canvas, {0, 0, 95, 50}, *row, [](PageView& list) {
        list.pageSize = {60, 40};
        list.spacing = 10;
    });
    // At scale zero every distance in the world is zero too, so nothing measured now may remain.
    // After one frame at full size the neighbour must have its usual 0.74.
    pages.transform->SetLocalScale({0, 0, 0});
    pages.JumpToIndex(4);
    Frame::Run();
    pages.transform->SetLocalScale(Vector3::one);
    Frame::Run();
    EXPECT_NEAR(pages.GetActiveCells().at(0)->transform->GetLocalScale().x, 1 / (70.0f / 200 + 1), 0.01f);
}

TEST_F(ListTest, ASecondFingerHoldsTheListWhenTheFirstLetsGo) {
    rowCount = 60;
    PageView& list = MakeList<PageView>(canvas, {0, 0, 95, 50}, *row, [](PageView& pages) {
        pages.pageSize = {95, 50};
        pages.snapping = true;
        pages.snapSpeed = 5;
    });
    list.sceneObject->SetActive(false);
    auto& turning = *list.sceneObject->AddComponent<ListViewPageScroll2>();
    list.sceneObject->SetActive(true);
    turning.SetPageCount(12);
    turning.JumpToPageImmidate(1);
    Frame::Run();
    Touch(TouchPhase::Began, {10, 20}, 0);
    Touch(TouchPhase::Moved, {30, 20}, 0);
    Touch(TouchPhase::Began, {90, 30}, 1);
    // The second finger drags while the first is still down, and the first is lifted before it.
    for (float x = 88; x > 70; x -= 2) Touch(TouchPhase::Moved, {x, 30}, 1);
    Touch(TouchPhase::Ended, {30, 20}, 0);
    // One finger still rests on the list, so for a whole second it may neither snap nor turn the
    // page.
    const Vector2 held = list.GetScrollRect().GetContent()->GetAnchoredPosition();
    Run(1);
    EXPECT_EQ(list.GetScrollRect().GetContent()->GetAnchoredPosition(), held);
    EXPECT_EQ(turning.GetNowPage(), 1);
    // Lifted at the end, so that no touch stays down.
    Touch(TouchPhase::Ended, {70, 30}, 1);
}

TEST_F(ListTest, CellsStayWhenTheDeviceIsTurned) {
    rowCount = 1000;
    GridView& grid = MakeList<GridView>(canvas, {0, 0, 10, 10}, *row, [](GridView& list) {
        Bag(list);
        list.scrollDirection = ListView::ScrollDirectionEnum::Vertical;
    });
    PageView& pages = MakeList<PageView>(canvas, {0, 0, 10, 10}, *row, [](PageView& list) {
        list.pageSize = {60, 40};
        list.snapping = true;
    });
    Frame::Run();
    // The window leaves 290 x 100 for the list. The grid shows four rows of five there, and the
    // page view the middle page with two on either side.
    for (const auto& [list, cells] : {std::pair<ListView*, size_t>(&grid, 20), {&pages, 5}}) {
        RectTransform& window = PutIntoWindow(*list, {290, 140});
        window.sceneObject->SetActive(true);
        list->JumpToIndex(50);
        Frame::Run();
        EXPECT_EQ(list->GetActiveCells().size(), cells) << "in the window's first frame";
        filled.clear();
        const auto expectPlace = [&] { // the grid's first row is above, the page in the middle
            const auto shown = list->GetActiveCells();
            const auto found = std::ranges::find(shown, "50", &SceneObject::GetName);
            // The assertion leaves only this lambda, which is enough to keep the end iterator from
            // being read below.
            ASSERT_NE(found, shown.end());
            const auto view = list->GetComponent<RectTransform>()->GetWorldCorners();
            const auto cell = (*found)->GetComponent<RectTransform>()->GetWorldCorners();
            // For the grid, the top edges of view and cell have to meet. For the pages, the sums
            // of left and right edge are compared, which are twice the centres.
            EXPECT_NEAR(list == &grid ? view[1].y - cell[1].y : view[0].x + view[3].x - cell[0].x - cell[3].x, 0, 0.01f);
        };
        expectPlace();
        // The list shrinks to 130 x 50. Fewer cells fit, and those that stay are already filled.
        window.SetSizeDelta({130, 90});
        Frame::Run();
        expectPlace();
        EXPECT_TRUE(filled.empty()) << "cells stay as they are";
        window.SetSizeDelta({290, 140});
        Frame::Run();
        expectPlace();
        EXPECT_EQ(list->GetActiveCells().size(), cells);
    }
}

TEST_F(ListTest, TheLastCellStaysWhenTheDeviceIsTurned) {
    rowCount = 50;
    TarvelScroller& scroller = MakeScroller();
    PageView& pages = MakeList<PageView>(canvas, {0, 0, 200, 50}, *row, [](PageView& list) { list.pageSize = {60, 40}; });
    const auto resize = [&](const Vector2& size) {
        pages.GetComponent<RectTransform>()->SetSizeDelta({size.x, 50});
        scroller.GetComponent<RectTransform>()->SetSizeDelta({100, size.y});
        Run(1);
        // Fifty rows are 1000 high, so the end is at 800 for a view of 200 and at 300 for one of
        // 700. A whole second has passed, so any slow drift would show.
        EXPECT_EQ(scroller.GetScrollPosition(), 50 * 20 - size.y) << "it must not glide away";
        EXPECT_EQ(pages.GetActiveCellsMiddleIndex(), 49);
        EXPECT_NEAR(pages.GetScrollRect().GetNormalizedPosition().x, 1, 1e-4f);
    };
    Frame::Run();
    pages.JumpToIndex(49);
    scroller.ReloadData(1);
    Frame::Run();
    for (const Vector2 size : {Vector2{100, 200}, Vector2{400, 700}}) resize(size);
}

TEST_F(ListTest, WhoFillsACellMayAskForOthers) {
    rowCount = 3;
    static GridView* grid;
    static int reloads;
    grid = &MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, &Bag);
    Frame::Run();
    reloads = 0;
    filled.clear();
    grid->GetComponent<PageViewSimpleDelegate>()->CellRefreshDel = [](int index, SceneObject*) {
        filled.push_back(index);
        // Reloads in the middle of filling. As `filled` only grows, it has the size 2 just once,
        // and the second round does not ask again.
        if (filled.size() == 2) grid->Reload(+[] { ++reloads; }); // the data have changed
    };
    grid->Reload();
    Frame::Run();
    EXPECT_EQ(reloads, 0);
    Run(0.1f);
    // The round that was under way is finished first, with 0, 1 and 2, and the reload follows as a
    // round of its own. Its callback had not run yet after the first frame.
    EXPECT_EQ(filled, (std::vector{0, 1, 2, 0, 1, 2}));
    EXPECT_EQ(reloads, 1);
}

TEST_F(ListTest, LinearViewsAskForEachSize) {
    rowCount = 500;
    LinearView& list = MakeList<LinearView>(canvas, {0, 0, 95, 100}, *row, [](LinearView& made) {
        made.scrollDirection = ListView::ScrollDirectionEnum::Vertical;
        made.spacing = 2;
        // Even cells are 30 high and odd ones 10, so with the spacing a pair takes 30 + 2 + 10 + 2
        // = 44.
        made.GetCellSizeDel = [](int index) { return Vector2{50, index % 2 ? 10.0f : 30.0f}; };
    });
    Run(0.1f);
    filled.clear();
    const std::string before = NamesOf(list);
    // Moves by exactly one pair, so two cells leave and two come, and just those two may be
    // filled.
    list.GetScrollRect().GetContent()->SetAnchoredPosition(list.GetScrollRect().GetContent()->GetAnchoredPosition() - Vector2{0, 44});
    Run(0.1f);
    EXPECT_EQ(filled.size(), 2u);
    EXPECT_NE(NamesOf(list), before);
    EXPECT_LE(list.GetActiveCells().size(), 7u);
}

// Pages.

template <class T> void ExpectPages(T& pages, const std::vector<UI::Toggle*>& toggles) {
    // Static, so that the handler needs no capture. It is set to zero on each call, as two tests
    // use this function.
    static int turns;
    turns = 0;
    pages.JumpToPageEvent += Sys::Action<>([] { ++turns; });
    const auto drag = [](float way, int frames) {
        // Drags by `way` in equal steps, so that fewer frames make a faster finger, then waits
        // until the list has come to rest.
        UiTest::Touch(TouchPhase::Began, {50, 60});
        for (int i = 1; i <= frames; ++i)
            UiTest::Touch(TouchPhase::Moved, {50 + way * static_cast<float>(i) / static_cast<float>(frames), 60});
        UiTest::Touch(TouchPhase::Ended, {50 + way, 60});
        ListTest::Run(1.5f);
    };
    pages.JumpToPageImmidate(0);
    ListTest::Run(0.1f);
    EXPECT_TRUE(toggles[0]->IsOn());
    drag(-40, 10); // fast
    EXPECT_EQ(pages.GetNowPage(), 1);
    EXPECT_TRUE(toggles[1]->IsOn());
    // The same way in sixty steps is too slow to count as a flick and too short to reach the next
    // page, so the list goes back.
    drag(-40, 60); // slow
    EXPECT_EQ(pages.GetNowPage(), 1);
    toggles[2]->SetIsOn(true);
    ListTest::Run(1.5f);
    EXPECT_EQ(pages.GetNowPage(), 2);
    drag(-40, 10); // on the last page
    EXPECT_EQ(pages.GetNowPage(), 2);
    // One for each action: the direct jump, the fast drag, the slow one, the toggle and the drag
    // on the last page. Coming back to the same page counts as well.
    EXPECT_EQ(turns, 5);
}

std::vector<UI::Toggle*> MakeToggles(const Canvas& canvas) {
    // The group lets one toggle be on at a time, as with the tabs of a window.
    auto& group = UiTest::Make<UI::ToggleGroup>(canvas, {});
    std::vector<UI::Toggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        toggles.push_back(&UiTest::Make<UI::Toggle>(canvas, {}));
        toggles.back()->SetGroup(&group);
    }
    return toggles;
}

TEST_F(ListTest, ADragTurnsOnePage) {
    rowCount = 60;
    canvas.sceneObject->SetActive(false);
    const auto toggles = MakeToggles(canvas);
    // Both are switched on while the canvas is hidden. The later one has to win, so the bag opens
    // at page 2, which begins at cell 2 * 20 = 40.
    for (const size_t chosen : {0, 2}) toggles[chosen]->SetIsOn(true);
    GridView& bag = MakeList<GridView>(canvas, {0, 0, 95, 120}, *row, &Bag);
    bag.sceneObject->SetActive(false);
    auto& pages = *bag.sceneObject->AddComponent<ListViewPageScroll2>();
    pages.pageToggles.assign(toggles.begin(), toggles.end());
    pages.pageCellNumber = 20;
    bag.sceneObject->SetActive(true);
    bag.GetComponent<UI::ScrollRect>()->vertical = false;
    canvas.sceneObject->SetActive(true);
    Frame::Run();
    EXPECT_EQ(NamesOf(bag).substr(0, 6), "40 41 ") << "the page that was chosen before the window opened";
    ExpectPages(pages, toggles);
    EXPECT_EQ(NamesOf(bag).substr(0, 6), "40 41 ");
    // A drag can still end after the pages have gone. The number of the page must then stay as it
    // was.
    pages.SetPageCount(0);
    pages.OnEndDrag(*New<EventSystems::PointerEventData>());
    EXPECT_EQ(pages.GetNowPage(), 2);
}

TEST_F(ListTest, ADragTurnsOnePageOfAScroller) {
    rowCount = 15;
    const auto toggles = MakeToggles(canvas);
    TarvelScroller& scroller = MakeScroller([](TarvelScroller& list) {
        list.scrollDirection = TarvelScroller::ScrollDirectionEnum::Horizontal;
        list.GetComponent<RectTransform>()->SetSizeDelta({100, 100});
    });
    scroller.sceneObject->SetActive(false);
    // The template is 100 wide, so cells of 20 have to be asked for. Fifteen of them are 300 wide,
    // and in a view of 100 the last page stands at 200.
    scroller.GetComponent<ListViewSimpleDelegate>()->CellSizeDel = [](int) { return 20.0f; };
    auto& pages = *scroller.sceneObject->AddComponent<ListViewPageScroll>();
    pages.pageToggles.assign(toggles.begin(), toggles.end());
    scroller.sceneObject->SetActive(true);
    scroller.ReloadData();
    Frame::Run();
    ExpectPages(pages, toggles);
    EXPECT_EQ(scroller.GetScrollPosition(), 200);
}

// Pages of ten cells, at number 3.
static ListViewPageScroll& MakePages(TarvelScroller& scroller) {
    // Hidden while the component is added, so that it wakes with its page size set.
    scroller.sceneObject->SetActive(false);
    auto& pages = *scroller.sceneObject->AddComponent<ListViewPageScroll>();
    pages.pageCellNumber = 10;
    scroller.sceneObject->SetActive(true);
    pages.SetPageCount(200);
    // Page 3 begins at row 30, which is at 600.
    pages.JumpToPageImmidate(3);
    Frame::Run();
    return pages;
}

TEST_F(ListTest, RowsThatComeLaterAreAtThePageThatWasAskedFor) {
    for (const bool jumps : {false, true}) {
        // The page is chosen while there are no rows. It has to be remembered until they come, and
        // dropped if a jump to a row follows.
        rowCount = 0;
        TarvelScroller& scroller = MakeScroller();
        MakePages(scroller);
        rowCount = 2000;
        scroller.ReloadData();
        if (jumps) scroller.JumpToDataIndex(5, 0, 0, false, TarvelScroller::TweenType::linear, 0.1f);
        Run(0.2f);
        EXPECT_EQ(scroller.GetScrollPosition(), (jumps ? 5 : 30) * 20) << "unless a script has chosen a row";
    }
}

TEST_F(ListTest, AFingerGoesOnWhenASecondOneHasLeft) {
    TarvelScroller& scroller = MakeScroller();
    ListViewPageScroll& pages = MakePages(scroller);
    const Ref<EventSystems::PointerEventData> former = New<EventSystems::PointerEventData>(); // another list has heard of its end
    // This drag begins here but its end is never reported, so it may not keep later fingers from
    // taking over.
    pages.OnBeginDrag(*former);
    scroller.GetComponent<UI::ScrollRect>()->OnBeginDrag(*former);
    Touch(TouchPhase::Began, {50, 20}, 0);
    Touch(TouchPhase::Moved, {50, 60}, 0);
    Touch(TouchPhase::Began, {60, 120}, 1);
    Touch(TouchPhase::Moved, {60, 80}, 1);
    Touch(TouchPhase::Ended, {60, 80}, 1);
    const float before = scroller.GetScrollPosition();
    // The first finger goes from 60 to 120 after the second has left, and the list has to follow
    // by just these 60. The page changes only when this finger is lifted.
    Touch(TouchPhase::Moved, {50, 120}, 0);
    EXPECT_EQ(scroller.GetScrollPosition(), before + 60);
    EXPECT_EQ(pages.GetNowPage(), 3);
    Touch(TouchPhase::Ended, {50, 120}, 0);
    EXPECT_EQ(pages.GetNowPage(), 4);
}

TEST_F(ListTest, AColumnOfPagesThatBeginsBelowFollowsTheFinger) {
    rowCount = 5;
    PageView& column = MakeList<PageView>(canvas, {0, 0, 95, 120}, *row, [](PageView& list) {
        list.pageDirection = ListView::ScrollDirectionEnum::Vertical, list.pageSize = {90, 100};
    });
    auto& pages = *column.sceneObject->AddComponent<ListViewPageScroll2>();
    pages.pageCellNumber = 1;
    pages.SetPageCount(5);
    Frame::Run();
    // Page 0 is the lowest, so a finger that moves down brings the next page and one that moves up
    // the page before.
    for (const auto& [from, to, page] : {std::tuple{100.0f, 20.0f, 1}, {100.0f, 20.0f, 2}, {20.0f, 100.0f, 1}}) {
        Touch(TouchPhase::Began, {50, from});
        Touch(TouchPhase::Moved, {50, to});
        Touch(TouchPhase::Ended, {50, to});
        Run(0.5f);
        EXPECT_EQ(pages.GetNowPage(), page);
        EXPECT_EQ(column.GetActiveCellsMiddleIndex(), page);
    }
}

TEST_F(ListTest, APageOfAColumnFollowsTheFinger) {
    TarvelScroller& scroller = MakeScroller();
    ListViewPageScroll& pages = MakePages(scroller);
    // Rows run downwards here, so a finger that moves up goes on to the next page. The last drag
    // covers its whole way in a single move, and must turn the page all the same.
    for (const auto& [from, to, steps, page] : {std::tuple{20.0f, 120.0f, 5, 4}, {120.0f, 20.0f, 5, 3}, {20.0f, 120.0f, 1, 4}}) {
        Touch(TouchPhase::Began, {50, from});
        for (int i = 1; i <= steps; ++i)
            Touch(TouchPhase::Moved, {50, from + (to - from) * static_cast<float>(i) / static_cast<float>(steps)});
        Touch(TouchPhase::Ended, {50, to});
        Run(0.5f);
        EXPECT_EQ(pages.GetNowPage(), page);
    }
}

} // namespace
