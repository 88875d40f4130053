#pragma once

#include "core/Singleton.h"

#include <vector>

namespace SrpEngine::Analyze {

// Can count the triangles that it draws in each of `tileCount` x `tileCount` parts of the screen, row by row from the lower left.
class IRenderer {
public:
    virtual void BeginGatherTriangles(int tileCount) = 0;
    virtual bool IsGatherCompleted() const = 0;
    virtual const std::vector<int>& GetTriangles() const = 0; // empty: it has none

protected:
    ~IRenderer() = default;
};

// Adds up the triangles of all renderers that can count them, again and again, and shows the sums over the picture.
class RendererProfilerMgr : public Singleton<RendererProfilerMgr> {
    ENGINE_TYPE(RendererProfilerMgr, Singleton<RendererProfilerMgr>)

public:
    bool openScreenTile = false; // else nothing is counted

    void Register(IRenderer& renderer);
    void UnRegister(IRenderer& renderer);
    void Update(); // in each frame, and the next in each GUI pass
    void OnGUI() const;

    // The latest table. Before the first one there are 0 tiles.
    int GetTileCount() const { return shownTiles; }
    const std::vector<int>& GetTriangles() const { return totalScreenTriangles; }

private:
    enum class State { Start, WaitingData, Resting } state = State::Start;
    std::vector<IRenderer*> renderers, asked; // asked ones have not answered yet
    std::vector<IRenderer*> answered;
    int tileCount = 0, shownTiles = 0;
    float nextTimeStamp = 0;
    std::vector<int> totalScreenTriangles;

    void Ask(int tiles);
    void Sum();
};

} // namespace SrpEngine::Analyze
