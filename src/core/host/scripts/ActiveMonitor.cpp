#include "core/host/scripts/ActiveMonitor.h"

#include "core/files/PathUtilities.h"
#include "core/host/GameRoot.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <map>

namespace Client {

namespace {

struct Switch {
    bool isEnable;
    std::string reason, traceback;
};
struct Target {
    WeakRef<SceneObject> object;
    std::vector<Switch> switches;
};
std::map<int, Target> targets; // by the object's ID

// Some components are switched this often when they are made.
size_t UsualSwitches(std::string_view reason) {
    if (reason == "SceneObjectAttach") return 3;
    return reason == "UI3DModel" || reason == "UIEffect" || reason == "UIOverrideOrder" ? 2 : 1;
}

bool IsInVain(const std::vector<Switch>& switches) {
    if (switches.size() <= UsualSwitches(switches.front().reason)) return false;
    const bool isOdd = switches.size() % 2, isShown = switches.back().isEnable;
    return switches.front().isEnable ? isShown == isOdd : !isShown && isOdd;
}

void LogSwitches(const SceneObject& object, const std::vector<Switch>& switches) {
    std::string traces;
    for (const Switch& one : switches) traces += (traces.empty() ? "" : "\n") + one.traceback;
    Debug::LogError(Format("[{0}]激活和隐藏之间来回切换，影响性能！！！代码质量差！！！马上处理 ！！！次数：{1} ，路径:{2} \n {3}",
                           switches.front().reason, switches.size(), PathUtilities::GetSceneObjectHierarchyPath(object), traces));
}

} // namespace

void ActiveMonitor::Watch(bool isOn) {
    isWatching = isOn;
    targets.clear();
}

void ActiveMonitor::Add(SceneObject& object, bool isEnable, std::string_view reason) {
    const GameRoot* root = GameRoot::Instance();
    if (!root) return;
    std::string traceback = (isEnable ? "Enable " : "Disable ") + root->GetDebugTrackback();
    Target& target = targets[object.GetInstanceID()];
    target.object = &object;
    target.switches.push_back({isEnable, std::string(reason), std::move(traceback)});
}

void ActiveMonitor::Statistics() {
    for (const auto& [id, target] : std::exchange(targets, {}))
        if (target.object && IsInVain(target.switches)) LogSwitches(*target.object, target.switches);
}

} // namespace Client
