/*
 * Holds the ground data, links and obstacles, and keeps the tiles and jumps made from them up to
 * date. A change just notes the places it concerns in `changed`; a batch of jobs later rebuilds
 * those tiles from its own copies of the maps and cuts. `Build` starts batches and collects
 * finished ones, while `Finish` waits until everything is current. Jumps come last, because they
 * point into the tiles.
 */
#include "engine/navigation/NavigationWorld.h"

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Debug.h"
#include "engine/scene/LoadedScene.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine::AI {

NavigationWorld& NavigationWorld::Get() {
    static auto& world = ForGood<NavigationWorld>();
    return world;
}

// Data and links.

static int NextNumber() {
    // The first number is 1, as 0 stands for nothing. Numbers are not used again, so an old one
    // cannot come to mean a newer entry.
    static int last = 0;
    return ++last;
}

int NavigationWorld::Add(NavMeshData& asset, Scene scene) {
    data.push_back({NextNumber(), &asset, scene, AreaMap(asset)});
    Note(data.back().map);
    return data.back().number;
}

int NavigationWorld::Add(const NavMeshLinkData& link) {
    links.emplace_back(NextNumber(), link);
    areJumpsOld = true;
    return links.back().first;
}

void NavigationWorld::Remove(int number) {
    std::erase_if(data, [&](const Data& entry) {
        // Noted while the map still exists, so that its tiles are rebuilt without it.
        if (entry.number == number) Note(entry.map);
        return entry.number == number;
    });
    areJumpsOld |= std::erase_if(links, [&](const auto& link) { return link.first == number; }) > 0;
}

bool NavigationWorld::Has(int number) const {
    return std::ranges::count(data, number, &Data::number) + std::ranges::count(links, number, [](const auto& link) { return link.first; });
}

// Data goes entry by entry so that `Remove` notes the tiles below each. Obstacles stay, as they
// leave when they are disabled.
void NavigationWorld::Clear() {
    while (!data.empty()) Remove(data.back().number);
    links.clear();
    areJumpsOld = true;
}

void NavigationWorld::Add(NavMeshObstacle& obstacle) {
    // Version and form belong to this cut: `NoteChanges` compares them to see whether it is out of
    // date.
    obstacles.push_back({&obstacle, obstacle.transform->WorldVersion(), obstacle.GetForm(), obstacle.GetCut()});
    Note(obstacles.back().cut);
}

void NavigationWorld::Remove(NavMeshObstacle& obstacle) {
    const auto entry = std::ranges::find(obstacles, &obstacle, &Obstacle::component);
    if (entry == obstacles.end()) return;
    Note(entry->cut);
    obstacles.erase(entry);
}

// Changes.

void NavigationWorld::NoteChanges() {
    NoteScenes();
    // Backwards, as `Remove` erases the entry and shifts only those already seen.
    for (size_t i = data.size(); i-- > 0;) {
        Data& entry = data[i];
        // Data that was added without a scene stays until it is removed or its asset is gone.
        if (!entry.asset || (entry.scene != Scene() && !entry.scene.IsValid())) {
            Remove(entry.number);
            continue;
        }
        // A copy moves, so that the old place is still known and both can be noted: ground
        // vanishes from one and appears at the other. The copy shares its cells and costs little.
        AreaMap moved = entry.map;
        if (!moved.Follow(*entry.asset)) continue;
        Note(entry.map);
        Note(entry.map = moved);
    }
    for (Obstacle& obstacle : obstacles) {
        const uint32_t version = obstacle.component->transform->WorldVersion();
        if (version == obstacle.version && obstacle.form == obstacle.component->GetForm()) continue;
        Note(obstacle.cut);
        obstacle = {obstacle.component, version, obstacle.component->GetForm(), obstacle.component->GetCut()};
        Note(obstacle.cut);
    }
}

// Each scene may bring its own ground.
void NavigationWorld::NoteScenes() {
    for (const auto& scene : LoadedScene::All()) {
        const auto* settings = Cast<RenderSettings>(scene->settings);
        auto* asset = settings ? Cast<NavMeshData>(settings->navMesh) : nullptr;
        // A scene that already has an entry is passed over, so repeated calls add its ground once.
        if (asset && !std::ranges::count(data, scene->handle, &Data::scene)) Add(*asset, scene->handle);
    }
}

void NavigationWorld::Note(const AreaMap& map) {
    const std::vector<TilePlace> below = map.TilesBelow();
    // `TilesBelow` may name a tile twice, but the set holds it once.
    changed.insert(below.begin(), below.end());
    areJumpsOld = true;
}

void NavigationWorld::Note(const Cut& cut) {
    for (int plane = 0; plane < static_cast<int>(planeHeights.size()); ++plane)
        if (cut.Reaches(plane))
            ground.ForEachPlace(plane, cut.low, cut.high, [&](const TilePlace& place, const Tile*) { changed.insert(place); });
}

// The tiles.

void NavigationWorld::Build() {
    NoteChanges();
    // A finished batch is taken first, so the next can start in the same call. While one still
    // runs, new changes gather in `changed`.
    if (batch && batch->job.IsCompleted()) TakeBatch();
    if (!batch && !changed.empty()) StartBatch();
}

void NavigationWorld::Finish() {
    NoteChanges();
    // The running batch has to be done before another replaces it, as its jobs still write to it.
    // Its tiles may already be out of date; those places are in `changed` and are built again
    // below.
    if (batch) TakeBatch();
    if (!changed.empty()) {
        StartBatch();
        TakeBatch();
    }
    if (std::exchange(areJumpsOld, false)) FindJumps();
    if (data.empty()) WarnOfNoGround();
}

// Once for each scene, as every query answers that there is no way.
void NavigationWorld::WarnOfNoGround() {
    const Scene scene = SceneManager::GetActiveScene();
    if (std::exchange(groundless, scene) != scene && scene.IsValid())
        Debug::LogWarning("[NavMesh]nobody can walk in the scene " + scene.GetName() +
                          ", as its settings lack \"navMesh\": { \"bake\": \"NavMesh\" }");
}

// Needs at least one changed place. Maps and cuts are copied, so the world may change while the
// jobs run.
void NavigationWorld::StartBatch() {
    batch = std::make_unique<Batch>();
    for (const Data& entry : data) batch->maps.push_back(entry.map);
    const TilePlace& first = *changed.begin();
    // The box around all changed places, on either plane. Obstacles outside it cannot touch these
    // tiles and are left out.
    TileRange all = {first.x, first.z, first.x, first.z};
    for (const TilePlace& place : changed) {
        all = {std::min(all.lowX, place.x), std::min(all.lowZ, place.z), std::max(all.highX, place.x), std::max(all.highZ, place.z)};
        batch->tiles.push_back({place});
        ground.Expect(place);
    }
    changed.clear();
    for (const Obstacle& obstacle : obstacles)
        if (TileRange::Of(obstacle.cut.low, obstacle.cut.high).Meets(all)) batch->cuts.push_back(obstacle.cut);
    // Jobs hold a plain pointer to the batch and each writes to its own entry, so the batch must
    // outlive them and `tiles` must not grow from here on.
    batch->job = Jobs::ParallelFor(static_cast<int>(batch->tiles.size()), 1,
                                   [batch = batch.get()](int i) { batch->Build(batch->tiles[static_cast<size_t>(i)]); });
}

void NavigationWorld::Batch::Build(Entry& entry) const {
    TileCells cells{};
    const auto isEmpty = [&] { return std::ranges::all_of(cells, [](uint8_t value) { return value == 0; }); };
    for (const AreaMap& map : maps) map.AddTo(cells, entry.place);
    // Determined before the cuts. A place that obstacles have emptied must stay known to `ground`,
    // or `Note` would not find it when they move away.
    entry.hasGround = !isEmpty();
    for (const Cut& cut : cuts)
        if (cut.Reaches(entry.place.plane) && TileRange::Of(cut.low, cut.high).Holds(entry.place)) cut.TakeFrom(cells, entry.place);
    // Without any cell left the tile stays null, and `TakeBatch` passes that on to the ground.
    if (!isEmpty()) entry.tile = std::make_unique<Tile>(entry.place, cells);
}

void NavigationWorld::TakeBatch() {
    batch->job.Complete();
    for (Batch::Entry& entry : batch->tiles) {
        ground.Set(entry.place, std::move(entry.tile));
        if (!entry.hasGround) ground.Forget(entry.place);
    }
    // Jumps may still point to tiles that were just replaced.
    areJumpsOld = true;
    batch.reset();
}

// Links added on their own already lie in the world, while those of an asset lie on its map and
// are moved with it. Each is changed as a copy, so the asset keeps its values. `NoteChanges` has
// dropped entries without an asset before this runs.
void NavigationWorld::FindJumps() {
    jumps.Clear();
    for (const auto& [number, link] : links) jumps.Add(link, ground);
    for (const Data& entry : data)
        for (NavMeshLinkData link : entry.asset->links) {
            for (Vector3* end : {&link.startPosition, &link.endPosition}) {
                // With the map's corner at (10, 0) and no turn, an end at x = 3 comes to x = 13.
                // The height stays, as maps turn about the y axis alone.
                const Vector2 position = entry.map.ToWorld({end->x, end->z});
                *end = {position.x, end->y, position.y};
            }
            jumps.Add(link, ground);
        }
    jumps.Sort();
}

} // namespace Engine::AI
