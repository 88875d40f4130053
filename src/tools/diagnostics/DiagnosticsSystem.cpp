/*
 * Runs the diagnostics tool: it captures log messages, feeds the profilers each frame, and draws
 * corner texts, blinking hints and the bench. One instance registers itself on creation, and
 * others destroy their own object. The bench opens in OnFrame through a hot key or quick clicks on
 * a hot spot, and closes in OnGui when DrawBench returns false. Dockers mark their text dirty, and
 * UpdateTexts then rebuilds what DrawTexts shows.
 */
#include "tools/diagnostics/DiagnosticsSystem.h"

#include "engine/input/Input.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"

namespace Kestrom {

ENGINE_DESCRIBE(DiagnosticsSystem) {
    type.Field("makePersistent", &DiagnosticsSystem::makePersistent)
        .Field("destroyOnRelease", &DiagnosticsSystem::destroyOnRelease)
        .Field("hotspot", &DiagnosticsSystem::hotspot)
        .Field("generic", &DiagnosticsSystem::generic)
        .Field("fpsProfiler", &DiagnosticsSystem::fpsProfiler)
        .Field("memoryProfiler", &DiagnosticsSystem::memoryProfiler)
        .Field("log", &DiagnosticsSystem::log)
        .OnePerObject();
}

void DiagnosticsHotspot::Describe(TypeBuilder<DiagnosticsHotspot>& type) {
    type.Field("hotKeys", &DiagnosticsHotspot::hotKeys).Field("hotSpots", &DiagnosticsHotspot::hotSpots);
}

// Hot spots.

Rect DiagnosticsHotspot::TransformSpot(const Rect& spot) {
    // Spots are fractions of the longer side on both axes, so a square stays square and keeps its
    // size when the screen turns. On 1920 x 1080, a width and height of 0.1 give 192 pixels each.
    const auto unit = static_cast<float>(std::max(Screen::GetWidth(), Screen::GetHeight()));
    return {spot.x * unit, spot.y * unit, spot.width * unit, spot.height * unit};
}

bool DiagnosticsHotspot::IsClickSpot() const {
    const auto isIn = [&](const Vector2& position) {
        // Input counts y from the bottom, the spots from the top: on a height of 1080, a y of 1000
        // becomes 80.
        const Vector2 fromTop = {position.x, static_cast<float>(Screen::GetHeight()) - position.y};
        return std::ranges::any_of(hotSpots, [&](const Rect& spot) { return TransformSpot(spot).Contains(fromTop); });
    };
    for (const TouchPoint& touch : Input::GetTouches())
        if (touch.phase == TouchPhase::Ended && isIn(touch.position)) return true;
    const Vector3 mouse = Input::GetMousePosition();
    return Input::GetMouseButtonUp(0) && isIn({mouse.x, mouse.y});
}

bool DiagnosticsHotspot::IsTrigger() {
    if (std::ranges::any_of(hotKeys, &Input::GetKeyDown)) return true;
    if (!IsClickSpot()) return false;
    const float now = Time::GetRealtimeSinceStartup();
    // Counts clicks less than half a second apart. A click after a longer pause gives 0, the next
    // quick one 1 and the third 2, which triggers. The time is stored in either case, so a late
    // click starts a new series.
    hotSpotClickCounter = now - std::exchange(hotSpotClickTime, now) < 0.5f ? hotSpotClickCounter + 1 : 0;
    return hotSpotClickCounter >= 2;
}

void DiagnosticsHotspot::DrawTips(Color color, float k) const {
    // Above zero while the sine exceeds 0.5, which is a third of each period. The wave peaks at
    // 0.5, so the opacity reaches 0.6 * 0.5 = 0.3. A larger `k` blinks faster.
    const float wave = std::sin(k * Time::GetTime()) - 0.5f;
    if (wave <= 0) return;
    color.a = 0.6f * wave;
    const Gui::Tint tint(color);
    static const auto& white = ForGood(Gui::Style{.normal = {.fill = Color::white}});
    for (const Rect& spot : hotSpots) Gui::LabelAt(TransformSpot(spot), "", white);
}

// The whole system.

void DiagnosticsSystem::OnCreate() {
    // Both refusals come before the registration and the log subscription, so a rejected object
    // takes part in neither.
    if (instance) return DestroyObject("there is one already");
    if (destroyOnRelease && !Settings::Get("developer", false)) return DestroyObject("the setting `developer` is off");
    instance = this;
    if (makePersistent) SurviveSceneLoads(*sceneObject);
    fpsProfiler.Initialize();
    Debug::messageReceived += Bind<&DiagnosticsSystem::Capture>(*this);
}

void DiagnosticsSystem::DestroyObject(const std::string& reason) {
    // The whole scene object goes, not just this component, so a warning is logged when it carries
    // more components or has children.
    if (sceneObject->Components().size() > 2 || !sceneObject->Children().empty())
        Debug::LogWarning("[DiagnosticsSystem] \"" + GetName() + "\" is destroyed with all that is on it, as " + reason +
                              ". Put the tool on an object of its own",
                          this);
    Destroy(sceneObject);
}

void DiagnosticsSystem::OnDestroy() {
    // Without this the log event would keep calling into a destroyed object.
    Debug::messageReceived -= Bind<&DiagnosticsSystem::Capture>(*this);
    // A rejected duplicate also comes through here and must not clear the registration of the one
    // in use.
    if (instance.Get() == this) instance = nullptr;
}

void DiagnosticsSystem::Capture(const std::string& text, const std::string& stack, LogType type) {
    log.AddLog({type, text, stack, DateTime::Now()});
}

void DiagnosticsSystem::OnFrame() {
    // Hot spots are not polled while the bench is open, so clicks inside it do not count towards a
    // trigger.
    if (!showWorkbench) showWorkbench = hotspot.IsTrigger();
    // An open bench counts as having seen the error, which stops the red blinking.
    if (showWorkbench && generic.errorTips) log.HasError = false;
    fpsProfiler.Update(Time::GetUnscaledDeltaTime());
    memoryProfiler.Update();
}

void DiagnosticsSystem::OnGui() {
    // An error takes precedence over the plain hint, in red and at four times the pace.
    if (generic.errorTips && log.HasError)
        hotspot.DrawTips({1, 0, 0, 1}, 4);
    else if (generic.hotspotTips)
        hotspot.DrawTips(Color::white, 1);
    UpdateTexts();
    DrawTexts();
    if (showWorkbench) showWorkbench = DrawBench();
}

void DiagnosticsSystem::UpdateTexts() {
    const auto dockers = Dockers();
    // Nothing is rebuilt while no docker is dirty. Otherwise all corners are put together again,
    // since a docker may have moved to another one; those that are clean contribute their cached
    // text.
    if (std::ranges::none_of(dockers, &DiagnosticsDocker::dockDirty)) return;
    corners = {};
    for (size_t i = 0; i < dockers.size(); ++i) {
        if (std::exchange(dockers[i]->dockDirty, false)) dockTexts[i] = dockers[i]->GetDockText();
        // None (0) becomes -1 and is shown nowhere; TopLeft (1) becomes 0 and BottomRight (4)
        // becomes 3.
        const int corner = static_cast<int>(dockers[i]->dockAnchor) - 1;
        if (corner >= 0 && corner < 4) corners[static_cast<size_t>(corner)] += dockTexts[i];
    }
}

void DiagnosticsSystem::DrawTexts() const {
    // The order must match `corners`: top left, top right, bottom left, bottom right.
    static const std::array<Gui::Style, 4>& styles = ForGood<std::array<Gui::Style, 4>>([] {
        std::array<Gui::Style, 4> made;
        made.fill(Gui::GetSkin().label);
        made[0].alignment = TextAnchor::UpperLeft, made[1].alignment = TextAnchor::UpperRight;
        made[2].alignment = TextAnchor::LowerLeft, made[3].alignment = TextAnchor::LowerRight;
        return made;
    }());
    // The labels all cover the full screen, and their alignment alone moves the text into its
    // corner.
    const Rect screen = {0, 0, static_cast<float>(Screen::GetWidth()), static_cast<float>(Screen::GetHeight())};
    for (size_t i = 0; i < corners.size(); ++i)
        if (!corners[i].empty()) Gui::LabelAt(screen, corners[i], styles[i]);
}

// Draws in units of a screen of 1280 x 768. Returns false if the bench was closed.
bool DiagnosticsSystem::DrawBench() {
    const auto width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
    const Vector2 reference = width < height ? Vector2{768, 1280} : Vector2{1280, 768};
    // The axes scale separately: 1920 x 1080 gives 1.5 and about 1.41. The bench is then 1180 x
    // 668 units, with a border of 50.
    const Vector2 unit = {width / reference.x, height / reference.y};
    const Rect bench = {50, 50, reference.x - 100, reference.y - 100};

    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    const Gui::Scale scale(unit.x, unit.y);
    const Gui::Area area(bench, &skin.BenchPanel);
    bool isClosed = false;
    {
        const Gui::Row row(skin.BenchTitle);
        Gui::Space(20);
        Gui::Label("Diagnostics Bench", skin.BenchTitleLabel);
        // Only remembered here, so that the rest of this pass is still drawn; the caller hides the
        // bench from the next pass on.
        isClosed = DiagnosticsGUI::CloseButton();
    }
    // `selectedTab` indexes both this array and `names`, so the two must keep the same order.
    const std::array<IDiagnosticsTab*, 4> tabs = {&generic, &fpsProfiler, &memoryProfiler, &log};
    static const std::vector<Gui::Content>& names = ForGood(std::vector<Gui::Content>{"Generic", "FPS", "Memory", "Log"});
    selectedTab = Gui::Toolbar(selectedTab, names, skin.BenchTabbar);
    const Gui::Column column(skin.BenchContent);
    {
        const Gui::Scroll scroll(scrollPos);
        tabs[static_cast<size_t>(selectedTab)]->DrawTab();
    }
    Gui::Space(10);
    return !isClosed;
}

} // namespace Kestrom
