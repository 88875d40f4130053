/*
 * Gives navigation tests a world of hand-drawn cells and short ways to ask about it. Draw fills
 * tiles on two planes from a function, Add puts them into the NavMesh, and MakeWall sets an
 * obstacle that carves them. IsGround and Path then turn queries into a bool or a short text to
 * compare. The NavMesh is shared by the whole program, so the destructor clears it after the test.
 */
#pragma once

#include "engine/navigation/AreaMap.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/object/text/Format.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

#include <functional>

namespace Engine::AI {

// Ground that each test draws itself.
struct NavigationTest : testing::Test {
    static constexpr int All = -1, Ground = 0, Buildings = 1;
    // None has to stay 0: tests treat a cell as a truth value to see whether one can stand there.
    enum Value : uint8_t { None = 0, Water = 1, Road = 3, Meadow = 4, Roof = 5 }; // of cells

    // Scenes go first, with the objects and obstacles in them, then what is left of the ground,
    // and the sweep comes last. Without this the next test would start on this one's ground.
    ~NavigationTest() override {
        SceneManager::UnloadAll();
        NavMesh::Forget();
        Objects::Sweep();
    }

    // Tiles of ground; the function tells the value at a place.
    static Ref<NavMeshData> Draw(int x, int z, int width, int height,
                                 const std::function<uint8_t(int plane, const Vector2& point)>& valueAt) {
        const Ref<NavMeshData> data = New<NavMeshData>();
        data->x = x * TileCells::side, data->z = z * TileCells::side, data->width = width, data->height = height;
        // Plane by plane, then row by row in z, then along x. With a width of 3 and a height of 2,
        // tile 10 is on plane 10 / 3 / 2 = 1, at x 10 % 3 = 1 and z 10 / 3 % 2 = 1.
        for (int tile = 0; tile < 2 * width * height; ++tile) {
            const int plane = tile / width / height;
            const TilePlace place = {plane, x + tile % width, z + tile / width % height};
            TileCells cells;
            for (int i = 0; i < TileCells::side * TileCells::side; ++i) {
                const Vector2 cell = {static_cast<float>(i % TileCells::side), static_cast<float>(i / TileCells::side)};
                // The function is asked at the middle of the cell, so a border drawn on a multiple
                // of 0.25 never falls on the point asked.
                cells[static_cast<size_t>(i)] = valueAt(plane, place.Corner() + (cell + Vector2::one / 2) * TileCells::cellSize);
            }
            AreaMap::Pack(cells, data->cells);
        }
        return data;
    }
    static Ref<NavMeshData> Meadows(int x, int z, int width, int height) {
        return Draw(x, z, width, height, [](int plane, const Vector2&) { return plane == Ground ? Meadow : None; });
    }
    static NavMeshDataInstance Add(const Ref<NavMeshData>& data) { return NavMesh::AddNavMeshData(*data); }
    // The name has to exist: an unknown one gives -1, and one can't shift by that.
    static int MaskOf(std::string_view area) { return 1 << NavMesh::GetAreaFromName(area); }
    static Vector3 OnGround(float x, float z) { return {x, -10, z}; }

    // Points are given as x and z. The wall's z axis is turned along the way, so its length is
    // size.z and its thickness size.x.
    static NavMeshObstacle& MakeWall(const Vector2& from, const Vector2& to, float thickness = 0.3f) {
        const Vector2 middle = (from + to) / 2, way = to - from;
        const Ref<SceneObject> object = SceneObject::Make("wall");
        object->transform->SetPosition({middle.x, -10, middle.y});
        object->transform->SetRotation(Quaternion::LookRotation({way.x, 0, way.y}));
        auto& wall = *object->AddComponent<NavMeshObstacle>();
        wall.size = {thickness, 4, way.Magnitude()};
        wall.carving = true;
        // The local Ref ends here, so tests that want to be rid of the wall do so through its
        // sceneObject.
        return wall;
    }

    static bool IsGround(const Vector3& point, int mask = All) {
        NavMeshHit hit;
        // The tiny reach makes this a question about the very place and height, not about ground
        // nearby.
        return NavMesh::SamplePosition(point, hit, 0.001f, mask);
    }
    // Its corners, after a sign of the status: "= (1.0, 2.0) ...", "~" for a part of the way, "-" for none.
    static std::string Path(const Vector3& from, const Vector3& to, int mask = All) {
        const Ref<NavMeshPath> path = New<NavMeshPath>();
        const bool isFound = NavMesh::CalculatePath(from, to, mask, *path);
        EXPECT_EQ(isFound, path->status != NavMeshPath::Invalid);
        // The status serves as an index, so its values have to be 0 for a complete path, 1 for a
        // partial one and 2 for none.
        std::string text(1, "=~-"[path->status]);
        for (const Vector3& corner : path->corners) text += Format(" ({0:0.0}, {1:0.0})", corner.x, corner.z);
        return text;
    }
};

} // namespace Engine::AI
