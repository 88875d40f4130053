#pragma once

#include "assets/downloads/DownloadBuffer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Shows how fast downloads arrive and reach the disk, and how full their buffers are.
class DownloadOverlay : public ScriptBehaviour {
    ENGINE_TYPE(DownloadOverlay, ScriptBehaviour)

public:
    // Figures of the last whole second.
    struct Record {
        Ref<DownloadBuffer> buffer;
        DownloadFigures speed; // a second
    };
    std::vector<Record> records; // the largest buffer first
    DownloadFigures total;       // of that time
    int64_t written = 0;         // bytes since the game began

private:
    float lastTime = 0;
    bool showsBuffers = false;

    void OnFrame() override;
    void OnGui() override;
    void DrawBuffer(size_t index) const;
};

} // namespace Client
