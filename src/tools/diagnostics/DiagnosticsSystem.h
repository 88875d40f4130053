#pragma once

#include "engine/input/KeyCode.h"
#include "engine/scene/ScriptBehaviour.h"
#include "tools/diagnostics/DiagnosticsTabs.h"

namespace Kestrom {

// What opens the bench: a key, or three quick clicks on a spot.
struct DiagnosticsHotspot {
    std::vector<KeyCode> hotKeys;
    std::vector<Rect> hotSpots; // from the top left, in units of the longer side of the screen

    bool IsTrigger();                          // once in each frame
    void DrawTips(Color color, float k) const; // which pulse so fast
    static void Describe(TypeBuilder<DiagnosticsHotspot>& type);

private:
    float hotSpotClickTime = 0;
    int hotSpotClickCounter = 0;

    bool IsClickSpot() const;
    static Rect TransformSpot(const Rect& spot);
};

// Shows developers, in corners of the screen and on a bench with tabs, what device and process are up to. Scenes have it; it stays when
// they change. Only with the setting `developer`, unless `destroyOnRelease` is off.
class DiagnosticsSystem : public ScriptBehaviour {
    ENGINE_TYPE(DiagnosticsSystem, ScriptBehaviour)

public:
    bool makePersistent = true, destroyOnRelease = true;
    DiagnosticsHotspot hotspot;
    DiagnosticsGeneric generic;
    DiagnosticsFPSProfiler fpsProfiler;
    DiagnosticsMemoryProfiler memoryProfiler;
    DiagnosticsLog log;

    static DiagnosticsSystem* Instance() { return instance.Get(); }

private:
    static inline WeakRef<DiagnosticsSystem> instance;
    bool showWorkbench = false;
    int selectedTab = 0;
    Vector2 scrollPos;
    std::array<std::string, 3> dockTexts;
    std::array<std::string, 4> corners; // by anchor, from `TopLeft` on

    void OnCreate() override;
    void OnFrame() override;
    void OnGui() override;
    void OnDestroy() override;

    std::array<DiagnosticsDocker*, 3> Dockers() { return {&generic, &fpsProfiler, &memoryProfiler}; }
    void Capture(const std::string& text, const std::string& stack, LogType type);
    void UpdateTexts();
    void DrawTexts() const;
    bool DrawBench();
};

} // namespace Kestrom
