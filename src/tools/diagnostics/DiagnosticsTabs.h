#pragma once

#include "engine/object/Type.h"
#include "engine/object/text/DateTime.h"
#include "engine/platform/Debug.h"
#include "tools/diagnostics/DiagnosticsGUI.h"

#include <deque>

namespace Kestrom {

// A page of the bench.
class IDiagnosticsTab {
public:
    virtual void DrawTab() = 0;

protected:
    ~IDiagnosticsTab() = default;
};

// A page that also shows a text in a corner of the screen.
class DiagnosticsDocker : public IDiagnosticsTab {
public:
    DiagnosticsDockAnchor dockAnchor = DiagnosticsDockAnchor::None;
    int dockFontSize = 12;
    bool dockDirty = true; // the text must be rebuilt

    virtual std::string GetDockText() const = 0;

protected:
    struct Switch {
        const char* label;
        bool& isOn;
    };
    ~DiagnosticsDocker() = default;
    std::string Sized(const std::string& text) const;
    void DrawDock(const char* anchorLabel, std::initializer_list<Switch> switches);
};

// The device and the application.
class DiagnosticsGeneric final : public DiagnosticsDocker {
public:
    bool hotspotTips = true, errorTips = true; // the hot spots pulse: white, and red after an error
    bool dockDeviceCPU = true, dockDeviceGPU = true, dockDeviceMemory = true, dockDeviceScreen = true;

    static const char* GetShaderModeText(int level);
    void DrawTab() override;
    std::string GetDockText() const override;
    static void Describe(TypeBuilder<DiagnosticsGeneric>& type);
};

// The frame rate of the last samples.
class DiagnosticsFPSProfiler final : public DiagnosticsDocker {
public:
    float sampleInterval = 1; // seconds
    int sampleWindowLength = 60;
    int warningFPSValue = 50, criticalFPSValue = 20; // at or below these, the rate is doubtful or bad
    bool dockFPSMillisecond = true, dockFPSAverage = true, dockFPSMinMax = true;

    void Initialize();
    void Update(float seconds); // in each frame
    const char* GetFPSColor(int rate) const;
    void DrawTab() override;
    std::string GetDockText() const override;
    static void Describe(TypeBuilder<DiagnosticsFPSProfiler>& type);

private:
    int sampleFPS = 0, averageFPS = 0, minFPS = 0, maxFPS = 0;
    float sampleTimeLeft = 0, sampleAccumTime = 0;
    int sampleFrameCount = 0;
    std::deque<int> sampleWindow;

    void DrawChart() const;
    void DrawStatistics();
};

// Memory of the process and the scripts.
class DiagnosticsMemoryProfiler final : public DiagnosticsDocker {
public:
    float warningMemoryPercent = 0.6f, criticalMemoryPercent = 0.85f; // shares of 1; at or above these, the use is doubtful or bad
    bool dockTotalMemory = true, dockHeapMemory = true;

    void Update(); // in each frame
    const char* GetMemoryColor(float share) const;
    void DrawTab() override;
    std::string GetDockText() const override;
    static void Describe(TypeBuilder<DiagnosticsMemoryProfiler>& type);

private:
    float nextText = 0;

    void DrawStatistics();
    void DrawMemoryIndicator(const char* label, int64_t usedSize, int64_t totalSize) const;
};

// The latest messages of the log.
class DiagnosticsLog final : public IDiagnosticsTab {
public:
    bool showInfo = true, showWarning = true, showError = true;
    std::string filter; // shows only texts that contain this, ignoring case
    int memoryLimit = 2000, showLimit = 200;
    bool HasError = false; // since the bench was last seen

    struct Log {
        LogType type;
        std::string message, stackTrace;
        DateTime time;
    };
    void AddLog(Log log);
    void UpdateFilter();
    const std::deque<Log>& GetShown() const { return isFiltered ? filteredList : logsList; }
    void DrawTab() override;
    static void Describe(TypeBuilder<DiagnosticsLog>& type);

private:
    Vector2 scrollPosition;
    std::deque<Log> logsList, filteredList; // `filteredList` is a copy from the last change of the filter
    bool isFiltered = false;

    void DrawToolbar();
    static void DrawLog(const Log& log, size_t index);
};

} // namespace Kestrom
