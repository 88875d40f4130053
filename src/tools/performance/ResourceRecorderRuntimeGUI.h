#pragma once

#include "engine/object/Object.h"

#include <deque>
#include <string>
#include <vector>

namespace Client {

// Records which bundles the scripts load, how often, and when first.
class ResourceRecorderRuntimeGUI {
public:
    struct Info {
        std::string bundleName;
        int level, firstUseTimeStamp; // of the first use; seconds since the start
        int useCount;
        std::string assetName; // of the last one
    };

    void ShowGUI() { isShow = true; }
    void OnGUI();

    static void Start();
    static void Stop();
    static void LoadAction(const std::string& bundleName, const std::string& assetName, Engine::Object* asset);
    static void Save(); // "Resource Recordings.csv" in the project's folder

    static inline std::vector<Info> recordings;   // in order of the first use
    static inline std::deque<Info> lastResources; // the latest 15 uses

private:
    bool isShow = false, hasDetails = false;
    static inline bool isRecording = false;
};

} // namespace Client
