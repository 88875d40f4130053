/*
 * Holds paths found on a baked nav mesh against a second, purely geometric account of the same
 * place. Random boxes are written as scenes, built and loaded, and the paths are then walked in
 * short steps while the boxes themselves tell on what heights one could stand. The list of boxes
 * is the link between both sides, so the list written for a field must also be the one its paths
 * are checked with. Generators are seeded with the number of the field, which makes a failure
 * repeatable.
 */
#include "builder/ProjectFolder.h"
#include "core/scene/GameLayers.h"
#include "engine/content/ContentScenes.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/navigation/NavMesh.h"
#include "engine/object/maths/Random.h"
#include "engine/object/text/Format.h"
#include "engine/scene/Transform.h"

#include <set>

using namespace Engine;

namespace {

// The side of the square meadow, which spans 0 to 48 in x and z. Within Box the member of the same
// name hides it.
constexpr float size = 48;

// A box turned about its middle. The size counts whole edges, and the turn is in degrees, given in
// the same form to the scene and to Quaternion::Euler, so that both sides see the same box.
struct Box {
    const char* layer;
    Vector3 middle, size, turn;

    std::string Text() const {
        const auto list = [](const Vector3& v) { return Format("[{0}, {1}, {2}]", v.x, v.y, v.z); };
        return R"({ "name": "Part", "layer": ")" + std::string(layer) + R"(", "components": [{ "Transform": { "localPosition": )" +
               list(middle) + R"(, "localRotation": )" + list(turn) + R"( } }, { "BoxCollider": { "size": )" + list(size) + " } }] }";
    }
    // What it fills above a point, and whether one can stand there. Nothing: the top lies lowest.
    struct Column {
        // With these values an untouched column can neither be ground nor block anyone, as
        // comparisons with it in FindGround fail.
        float bottom = INFINITY, top = -INFINITY;
        bool isFlat = false;
    };
    Column At(const Vector2& point) const {
        // Takes the vertical line through the point into the frame of the box, where its faces lie
        // along the axes. The line starts at height 0 and its direction keeps length 1, so
        // distances along it are heights in the world.
        const Quaternion back = Quaternion::Euler(turn.x, turn.y, turn.z).Inverse();
        const Vector3 start = back * (Vector3{point.x, 0, point.y} - middle), way = back * Vector3::up;
        Column column = {-INFINITY, INFINITY};
        for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
            // Heights at which the line passes the two faces of this axis. If it runs parallel to
            // them, the division by zero gives infinities: of opposite signs between the faces,
            // which narrows nothing, and of the same sign outside, which empties the column.
            const float one = (-size.*axis / 2 - start.*axis) / way.*axis, other = (size.*axis / 2 - start.*axis) / way.*axis;
            column.bottom = std::max(column.bottom, std::min(one, other));
            // The lowest exit is the top of the box here. The part of the direction along the axis
            // is the cosine of the slope of that face, so 0.7071 lets slopes below 45 degrees
            // count as flat.
            if (std::max(one, other) < column.top) column.top = std::max(one, other), column.isFlat = std::abs(way.*axis) > 0.7071f;
        }
        return column.bottom < column.top ? column : Column();
    }
};

// Houses, rocks, and decks that one reaches by a ramp, on a meadow.
struct WayTest : ProjectFolder {
    std::vector<Box> MakeField(RandomGenerator& random) {
        const auto any = [&](float low, float high) { return random.Range(low, high); };
        // The meadow is 1 thick with its middle at -0.5, so its surface lies at height 0.
        std::vector<Box> boxes = {{"Walkable", {size / 2, -0.5f, size / 2}, {size, 1, size}, {}}};
        for (int i = 0; i < 8; ++i) {
            const float height = any(2, 6);
            boxes.push_back({"BigBuilding", {any(0, size), height / 2, any(0, size)}, {any(2, 8), height, any(2, 8)}, {0, any(0, 360), 0}});
        }
        for (int i = 0; i < 8; ++i)
            boxes.push_back({"Walkable",
                             {any(0, size), any(0, 1), any(0, size)},
                             {any(1, 5), any(1, 5), any(1, 5)},
                             {any(0, 90), any(0, 360), any(0, 90)}});
        // A deck has its top at 2.9 + 0.1 = 3. The ramp rises by 6.1 * sin 29 = 2.96 and ends
        // about 2.8 from the deck's middle, just inside the edge at 3, so no gap is left between
        // them.
        for (int i = 0; i < 3; ++i) {
            const float turn = any(0, 360);
            const Vector3 middle = {any(8, size - 8), 2.9f, any(8, size - 8)};
            boxes.push_back({"Road", middle, {6, 0.2f, 4}, {0, turn, 0}});
            boxes.push_back({"Road", middle + Quaternion::Euler(0, turn, 0) * Vector3{-5.45f, -1.45f, 0}, {6.1f, 0.2f, 3}, {0, turn, 29}});
        }
        // Shuffles with the seeded generator, so that neither the bake nor the check can lean on
        // the meadow coming first.
        for (size_t i = boxes.size() - 1; i > 0; --i)
            std::swap(boxes[i], boxes[static_cast<size_t>(random.Range(0, static_cast<int>(i) + 1))]);
        return boxes;
    }

    // How high one stands at a point; none if something is in the way there.
    static std::optional<float> FindGround(const std::vector<Box>& boxes, const Vector2& point) {
        // Keeps its memory from call to call, so calls must not overlap.
        static std::vector<Box::Column> columns;
        columns.clear();
        float ground = -INFINITY;
        for (const Box& box : boxes) {
            const Box::Column& column = columns.emplace_back(box.At(point));
            // Of several flat tops above one another only the highest is ground. Roofs of
            // buildings are left out, which turns a building into an obstacle below.
            if (column.isFlat && box.layer != std::string_view("BigBuilding")) ground = std::max(ground, column.top);
        }
        // Needs the final ground, hence the second pass. With ground at 0, a wall from 0 to 4 is
        // in the way, a steep stone up to 0.5 is stepped over, and a beam that begins at 1.8 is
        // passed beneath.
        for (const Box::Column& column : columns)
            if (column.top > ground + highestStep && column.bottom < ground + 1.8f) return {};
        return ground;
    }
    // The heights on which he may stand after a step, of those before it. Feet are wide enough for narrow cracks.
    static std::set<float> Step(const std::vector<Box>& boxes, const Vector2& point, const std::set<float>& before) {
        constexpr float foot = 0.25f;
        std::set<float> heights;
        // Tries the point and four toes around it. An empty set before means that the way begins
        // here, so each ground found is taken.
        for (const Vector2& toe : {Vector2{0, 0}, {foot, 0}, {-foot, 0}, {0, foot}, {0, -foot}})
            if (const std::optional<float> ground = FindGround(boxes, point + toe))
                if (before.empty() || std::ranges::any_of(before, [&](float height) { return std::abs(*ground - height) < highestStep; }))
                    heights.insert(*ground);
        return heights;
    }
    static constexpr float highestStep = 0.65f; // heights are rounded
};

TEST_F(WayTest, NoneCrossesAWallOrClimbsASteepFace) {
    constexpr int fields = 8, waysPerField = 250;
    // The boxes give their layers by name, so the names are set before the scenes are built.
    Client::GameLayers::Name();
    std::vector<std::vector<Box>> all;
    for (uint64_t field = 0; field < fields; ++field) {
        RandomGenerator random(field);
        all.push_back(MakeField(random));
        std::string objects;
        for (const Box& box : all.back()) objects += (objects.empty() ? "" : ", ") + box.Text();
        Write(Format("assets/field{0}.scene", field),
              R"({ "settings": { "navMesh": { "bake": "NavMesh" } }, "objects": [)" + objects + "] }");
    }
    ASSERT_TRUE(Build()) << mistakes;
    int found = 0, onDecks = 0;
    for (uint64_t field = 0; field < fields; ++field) {
        const std::string name = Format("field{0}", field);
        AssetBundle::LoadFromFile(options.out / "server/scenes/map" / name);
        const auto content = ContentScenes().Open(name).make();
        AI::NavMesh::AddNavMeshData(static_cast<AI::NavMeshData&>(*static_cast<RenderSettings&>(*content.settings).navMesh));
        RandomGenerator random(field);
        // Only x and z are drawn. The height of -10 is beneath all boxes, so the ends say nothing
        // of the level that is meant.
        const auto anywhere = [&] { return Vector3{random.Range(0.0f, size), -10, random.Range(0.0f, size)}; };
        const std::vector<Box>& boxes = all[field];
        for (int way = 0; way < waysPerField; ++way) {
            const Ref<AI::NavMeshPath> path = New<AI::NavMeshPath>();
            if (!AI::NavMesh::CalculatePath(anywhere(), anywhere(), -1, *path)) continue;
            ++found;
            // Goes on from leg to leg of one path, since a height is allowed only if a step leads
            // to it from the last ones.
            std::set<float> heights;
            for (size_t corner = 1; corner < path->corners.size(); ++corner) {
                const Vector3 &from = path->corners[corner - 1], &to = path->corners[corner];
                // Steps are at most 0.1 long. The added one also keeps the division below from
                // being by zero when two corners coincide.
                const int steps = static_cast<int>(Maths::Distance(from, to) / 0.1f) + 1;
                for (int step = 0; step <= steps; ++step) {
                    const Vector3 point = Maths::Lerp(from, to, static_cast<float>(step) / static_cast<float>(steps));
                    heights = Step(boxes, {point.x, point.z}, heights);
                    if (!heights.empty()) continue;
                    ADD_FAILURE() << Format("field {0}, from {1} to {2}: at {3}", field, path->corners.front(), path->corners.back(),
                                            point);
                    // Ends the loop over the corners too, so a path fails once and, with no
                    // heights left, is not counted as one to a deck.
                    corner = path->corners.size();
                    break;
                }
            }
            onDecks += !heights.empty() && *heights.rbegin() > 2.9f && path->status == AI::NavMeshPath::Complete;
        }
        // All fields lie at the same place, so one is put away before the next is loaded.
        AI::NavMesh::Forget();
        for (const Ref<SceneObject>& root : content.roots) Objects::End(*root);
    }
    // Ways without a path are skipped above, so this keeps the test from passing on an empty mesh:
    // over 1000 of the 2000 must be found.
    EXPECT_GT(found, fields * waysPerField / 2);
    EXPECT_GT(onDecks, 0) << "some lead up the ramps";
}

} // namespace
