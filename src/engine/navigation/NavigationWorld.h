#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/navigation/AreaMap.h"
#include "engine/navigation/Cut.h"
#include "engine/navigation/Jumps.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/scene/Scene.h"

#include <unordered_set>

namespace Engine::AI {

// All ground, links and obstacles. Every query first notes what has changed; jobs then build the tiles that this touches.
class NavigationWorld {
public:
    static NavigationWorld& Get();

    // Data and links have numbers above 0, which are never used again.
    int Add(NavMeshData& data, Scene scene = {}); // removed with the scene, if there is one
    int Add(const NavMeshLinkData& link);
    void Remove(int number);
    bool Has(int number) const;
    void Clear();

    void Add(NavMeshObstacle& obstacle);
    void Remove(NavMeshObstacle& obstacle);

    void Build();  // begins with what has changed
    void Finish(); // then these two show everything as it is now
    const TileMap& GetGround() const { return ground; }
    const Jumps& GetJumps() const { return jumps; }

private:
    struct Data {
        int number;
        Ref<NavMeshData> asset;
        Scene scene;
        AreaMap map;
    };
    struct Obstacle {
        NavMeshObstacle* component;
        uint32_t version; // of its place
        decltype(component->GetForm()) form;
        Cut cut;
    };
    // Tiles that jobs are building, and what they need for it.
    struct Batch {
        struct Entry {
            TilePlace place;
            bool hasGround = false; // before anything was cut out of it
            std::unique_ptr<Tile> tile;
        };
        std::vector<Entry> tiles;
        std::vector<AreaMap> maps;
        std::vector<Cut> cuts;
        JobHandle job;

        void Build(Entry& entry) const;
    };

    std::vector<Data> data;
    std::vector<std::pair<int, NavMeshLinkData>> links;
    std::vector<Obstacle> obstacles;
    TileMap ground;
    Jumps jumps;
    bool areJumpsOld = false;
    std::unordered_set<TilePlace> changed;
    std::unique_ptr<Batch> batch;
    Scene groundless; // the last one that was warned of

    void NoteChanges();
    void NoteScenes();
    void Note(const AreaMap& map);
    void Note(const Cut& cut);
    void StartBatch();
    void TakeBatch();
    void FindJumps();
    void WarnOfNoGround();
};

} // namespace Engine::AI
