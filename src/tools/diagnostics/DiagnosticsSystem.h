#pragma once

#include "engine/input/KeyCode.h"
#include "engine/scene/ScriptBehaviour.h"
#include "tools/diagnostics/DiagnosticsTabs.h"

namespace Kestrom {

// Opens the bench by a key, or by three quick clicks on a spot.
struct DiagnosticsHotspot {
    std::vector<KeyCode> hotKeys;
    std::vector<Rect> hotSpots; // from the top left, in units of the longer side of the screen

    bool IsTrigger();                          // call it once in each frame
    void DrawTips(Color color, float k) const; // they pulse with speed `k`
    static void Describe(TypeBuilder<DiagnosticsHotspot>& type);

private:
    float hotSpotClickTime = 0;
    int hotSpotClickCounter = 0;

    bool IsClickSpot() const;
    static Rect TransformSpot(const Rect& spot);
};

// Shows developers the state of device and process, in corners of the screen and on a bench with tabs. It lies in scenes and survives scene
// loads. Without the setting `developer` it destroys its whole object, unless `destroyOnRelease` is off.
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

    void DestroyObject(const std::string& reason);
    std::array<DiagnosticsDocker*, 3> Dockers() { return {&generic, &fpsProfiler, &memoryProfiler}; }
    void Capture(const std::string& text, const std::string& stack, LogType type);
    void UpdateTexts();
    void DrawTexts() const;
    bool DrawBench();
};

} // namespace Kestrom
