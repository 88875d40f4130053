/*
 * Holds a fixed table of command buttons and draws those that belong to the calling window. A
 * press puts the button's first command into the caller's line, and entries marked for it also run
 * their whole list at once.
 */
#include "tools/commands/QuickCommands.h"

#include "core/host/GameRoot.h"
#include "engine/gui/Gui.h"

namespace Client {

namespace {

// Adds a window mask to the button. The inner braces of a table entry fill the GMItem base and the
// value after them fills the mask; without one the button shows in both windows.
struct Usual : GMItem {
    QuickCommands::Window windows = QuickCommands::Both;
};
constexpr auto View = QuickCommands::View, Console = QuickCommands::Console;

// The table is built on the first call and shared afterwards. Entries with several commands must
// set `autoExecute`, since otherwise just the first one would reach the line.
const std::vector<std::vector<Usual>>& Rows() {
    static const std::vector<std::vector<Usual>> rows = {
        {{{"Gmlist", {"/cmd gmlist 4"}}},
         {{"GmAdditem", {"/gm additem:101 1 0"}}},
         {{"GmActiveNextState", {"/gm activitynextstate:5"}}},
         {{"GM获得", {"/cmd quickitem"}}},
         {{"关闭自动挂机", {"/cmd guaji off"}, true}, View}},
        {{{"清空货币", {"/gm decmoney:9999999999"}}},
         {{"设置VIP", {"/gm setvip:12"}}},
         {{"加钱", {"/gm addmoney:9999999999"}}, Console},
         {{"充值", {"/gm addchongzhi:9999999999"}}},
         {{"清空背包", {"/gm clearbag:"}}},
         {{"增加攻击力", {"/gm changegongji:9999999999"}}}},
        {{{"传送", {"/gm move:3201 0 400 400"}}, View}, {{"转职", {"/gm zhuanzhi:"}}}, {{"热执行代码", {"/cmd InsertLua "}}}},
        {{{"加等级", {"/gm setrolelevel:300"}}},
         {{"加科技点", {"/gm xingchen:1 1000"}}},
         {{"加科技币", {"/gm xingchen:2 1000"}}},
         {{"resetdaycount", {"/gm resetdaycount:"}}},
         {{"addday", {"/gm addday:"}}},
         {{"服务器热更新", {"/gm hotupdate:"}}}},
        {{{"一键获取本职业15阶装备", {"/cmd fifteenthqeuip"}}, View},
         {{"男职业一键获取15阶装备",
           {"/gm additem:189 1 0", "/gm additem:1189 1 0", "/gm additem:2189 1 0", "/gm additem:3189 1 0", "/gm additem:4189 1 0",
            "/gm additem:5189 1 0", "/gm additem:6189 1 0", "/gm additem:7189 1 0", "/gm additem:8189 1 0", "/gm additem:9189 1 0"},
           true},
          Console},
         {{"女职业一键获取15阶装备",
           {"/gm additem:389 1 0", "/gm additem:1389 1 0", "/gm additem:2389 1 0", "/gm additem:3389 1 0", "/gm additem:4389 1 0",
            "/gm additem:5389 1 0", "/gm additem:6189 1 0", "/gm additem:7189 1 0", "/gm additem:8189 1 0", "/gm additem:9189 1 0"},
           true},
          Console},
         {{"跳任务", {"/gm jumptotrunk:1880"}}},
         {{"添加6件神兽装备",
           {"/gm additem:22544 1 0", "/gm additem:22550 1 0", "/gm additem:22556 1 0", "/gm additem:22562 1 0", "/gm additem:22568 1 0",
            "/gm additem:23626 1 0"},
           true}}},
    };
    return rows;
}

} // namespace

void GMItem::Press(std::string& line) const {
    // `gmList` must not be empty, as front() has no check. For a list of ten commands the line
    // shows the first, while the loop below sends all ten in order.
    line = gmList.front();
    if (!autoExecute) return;
    for (const std::string& command : gmList)
        if (const GameRoot* root = GameRoot::Instance()) root->ExecuteGm(command);
}

void QuickCommands::Draw(Window window, std::string& line) {
    for (const auto& usual : Rows()) {
        const Gui::Row row;
        // The mask is tested first because Gui::Button also draws. In the View window (1), Both
        // gives 3 & 1 = 1 and is drawn, while Console gives 2 & 1 = 0 and is left out.
        for (const Usual& item : usual)
            if (item.windows & window && Gui::Button(item.btnName)) item.Press(line);
    }
}

} // namespace Client
