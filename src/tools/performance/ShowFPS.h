#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Shows a line with frame rate and memory, and a bar for commands. Quick taps in the lower left corner, a hidden gesture, show the bar from
// the next start on.
class ShowFPS : public ScriptBehaviour {
    ENGINE_TYPE(ShowFPS, ScriptBehaviour)

public:
    static std::string GetClipboard();
    static void SetClipboard(const std::string& text);
    static void SetSwitch(const std::string& code); // "1" shows the line, "2" the bar, from the next start on
    static void SetDebugVisible(bool isOn);

private:
    friend class ShowFPSBars;
    static inline bool isSwitchedOn = false, isForDevelopers = false;

    std::string line;
    float passed = 0, gestureTime = 0;
    int frames = 0, presses = 0;
    bool isDebugMode = false; // the stored value at the start
    WeakRef<class ShowFPSBars> bars;

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;
    static bool IsShown();
    void Measure();
    void CountPresses();
};

// Draws them, and is enabled only while there is something to see.
class ShowFPSBars : public ScriptBehaviour {
    ENGINE_TYPE(ShowFPSBars, ScriptBehaviour)

private:
    std::string command;
    bool isOpen = false;

    void OnGui() override;
    static void DrawLine(const std::string& line);
    void DrawCommands();
    void Send(const std::string& prefix);
};

} // namespace Client
