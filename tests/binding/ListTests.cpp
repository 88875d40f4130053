/*
 * Drives list widgets from Lua with real sizes and compares the trail of words that the callbacks
 * leave. Scripts append to the global heard through hear, and Heard returns that text and empties
 * it, so an expectation sees what came since the last one. The row template, 100 by 20, serves
 * both the scroller and the picker, and its height helps decide how many items fit.
 */
#include "binding/LuaBinder.h"
#include "engine/scene/Callbacks.h"
#include "script/ScriptTest.h"
#include "ui/lists/ListDelegates.h"
#include "ui/lists/LoopScrollView.h"

using namespace Engine;

namespace {

struct ListScriptTest : ScriptTest {
    const Ref<SceneObject> row = New<SceneObject>("Row");

    ListScriptTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        row->AddComponent<RectTransform>()->SetSizeDelta({100, 20});
        row->AddComponent<Client::ListViewCell>();
        // hear goes through its arguments with ipairs, so a nil would cut off those after it.
        Run(R"(
            heard = ""
            function hear(...) for _, value in ipairs({...}) do heard = heard .. tostring(value) .. " " end end
            object = Engine.SceneObject.New("List")
            object:AddComponent(typeof(Engine.UI.ScrollRect)))");
    }
    std::string Heard() {
        const std::string text = Get("heard");
        Run("heard = ''");
        return text;
    }
    // As scripts find it on a screen.
    void SetTemplate() { FindObjectOfType<Client::ListViewSimpleDelegate>()->SetCellPrefab(row->GetComponent<Client::ListViewCell>()); }
};

TEST_F(ListScriptTest, ScriptsFillScrollers) {
    Run(R"(
        scroller = object:AddComponent(typeof(TarvelUI.TarvelScroller.TarvelScroller))
        list = object:AddComponent(typeof(ListViewSimpleDelegate))
        list.NumberOfCellsDel = function() return 50 end
        list.CellSizeDel = function(index) return 12.5 end
        list.CellRefreshDel = function(cell, dataIndex, cellIndex) hear(dataIndex) end)");
    // The delegate is looked up in the scene, so the script must have added it by now, and the
    // frame below needs the prefab to make cells.
    SetTemplate();
    Callbacks::Start();
    Callbacks::Frame();
    // 100 / 12.5 gives eight cells, 0 to 7.
    EXPECT_EQ(Heard(), "0 1 2 3 4 5 6 7 ") << "the view is 100 high";
    Run(R"(
        list.CellSizeDel = nil
        scroller.spacing = 5
        scroller.padding.top = 30
        scroller.scrollerEndScrolled = function(_, first, last) hear(first, last) end
        scroller:ReloadData(0)
        heard = ""
        scroller:JumpToDataIndex(10, 0, 0, false, TarvelUI.TarvelScroller.TarvelScroller.TweenType.immediate, 0, function() hear("there") end)
        hear(scroller.ScrollPosition, scroller:GetCellViewIndexAtPosition(252)))");
    // Without CellSizeDel a cell takes the row's height of 20, so cell n starts at 30 + 25 * n and
    // cell 10 at 280. Position 252 lies in the gap between cell 8, which ends at 250, and cell 9,
    // which starts at 255; it counts as 9.
    EXPECT_EQ(Heard(), "there 280 9 ");
    Callbacks::LateFrame();
    // The view now covers 280 to 380. Cell 14 starts right at 380 and is still filled. The closing
    // 10 and 14 are the first and last index given to scrollerEndScrolled.
    EXPECT_EQ(Heard(), "10 11 12 13 14 10 14 ");
    Run(R"(
        scroller:JumpToDataIndex(3)
        list.CellRefreshDel = function() error("no such row") end
        scroller:RefreshAndReloadActiveCellViews(false, -1)
        hear(scroller.ScrollPosition, list:GetNumberOfCells(scroller), list:CreateCell().dataIndex))");
    // With its default arguments the jump stops one spacing short of cell 3: 30 + 3 * 25 - 5 =
    // 100. That these words arrive shows that the error raised in CellRefreshDel doesn't end the
    // calling script.
    EXPECT_NE(Heard().find("100 50 0 "), std::string::npos);
}

TEST_F(ListScriptTest, PageTurnsAreEvents) {
    Run(R"(
        object:AddComponent(typeof(PageView))
        pages = object:AddComponent(typeof(ListViewPageScroll2))
        pages:SetPageCount(3)
        pages.JumpToPageEvent = pages.JumpToPageEvent + hear
        pages:JumpToPage(2)
        pages.JumpToPageEvent = pages.JumpToPageEvent - hear
        pages:JumpToPage(7)
        hear(pages:GetNowPage(), object:GetComponent(typeof(PageView)).IsJumping))");
    // Pages count from 0, so 7 is past the three and the page stays 2. No frame has run since the
    // jump, hence the true.
    EXPECT_EQ(Heard(), "2 true ");
    EXPECT_NE(
        ErrorOf("pages.JumpToPageEvent = hear").find("The event 'ListViewPageScroll2.JumpToPageEvent' can only appear on the left hand "),
        std::string::npos);
}

TEST_F(ListScriptTest, ScriptsWalkTheItemsOfAPicker) {
    SceneObject& strip = *SceneObject::Make("Strip");
    // Inactive until childItemPrefab is set, so that the scroll view finds its prefab when the
    // strip is switched on.
    strip.SetActive(false);
    strip.AddComponent<UI::ScrollRect>(); // 100 x 100, like the items
    strip.AddComponent<Client::LoopScrollView>()->childItemPrefab = row;
    strip.SetActive(true);
    Run(R"(
        picker = Engine.SceneObject.Find("Strip"):GetComponent(typeof(LoopScrollView))
        picker:AddFlushListener(function(item, index) hear(item.name .. "=" .. index) end)
        picker:FlushAllChild()
        for item in Each(picker.goLinkedList) do hear(item.name) end)");
    // Five rows of 20 fill the view of 100. The listener reports each with its index, then the
    // linked list gives the same order.
    EXPECT_EQ(Heard(), "Row0=0 Row1=1 Row2=2 Row3=3 Row4=4 Row0 Row1 Row2 Row3 Row4 ");
}

} // namespace
