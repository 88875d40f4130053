/*
 * Runs Lua scripts in a process of their own and checks the assets they write. One test compares
 * the output of the workshop script with the sample byte by byte; the other builds two small
 * figures and compares their skinned meshes in motion. Paths to the sample are relative, so the
 * tests need the folder above it as working directory, and luajit must be found by the shell.
 */
#include "builder/ProjectFolder.h"
#include "engine/animation/Rig.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/Instantiate.h"

using namespace Engine;

// The scripts that make the sample's figures.
struct WorkshopTest : ProjectFolder {
    // A failed assertion leaves only this helper, not the test that called it.
    void Run(const std::string& command) { ASSERT_EQ(std::system(("luajit " + command).c_str()), 0); }
};

TEST_F(WorkshopTest, TheSampleHasWhatTheyMake) {
    // Lays out the sample's folders without their files, so any file found later comes from the
    // run and not from a copy.
    for (const auto& entry : std::filesystem::recursive_directory_iterator("sample/assets"))
        if (entry.is_directory()) std::filesystem::create_directories(folder / entry.path().lexically_relative("sample/assets").string());
    Run("sample/workshop/make.lua " + folder.path.string());
    size_t count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.path)) {
        const std::string path = file.path().lexically_relative(folder.path);
        if (!file.is_regular_file() || path == "project.json") continue;
        // Goes from what was made to the sample, so sample files that no script makes are not
        // reported. Comparing inside EXPECT_TRUE keeps binary contents out of the message.
        EXPECT_TRUE(Files::Read(file.path()) == Files::Read("sample/assets/" + path)) << path << ": make it anew";
        ++count;
    }
    // Without this, a script that writes nothing would pass.
    EXPECT_GT(count, 0u);
}

// Clips count from the figure at rest, not from its bones.
TEST_F(WorkshopTest, FiguresMoveAlikeWhicheverWayTheirBonesLie) {
    // Both figures have the same joints, mesh and clip and differ only in how the bones are turned
    // at rest.
    Write("make.lua", R"(package.path = "sample/workshop/?.lua;" .. package.path
        for name, lie in pairs {straight = {{0, 0, 0}, {0, 0, 0}}, crooked = {{30, 40, 50}, {0, 0, -90}}} do
            local model = require("model").New {skin = "#806040"}
            model:Bone("Hip", nil, 0, 1, 0, unpack(lie[1]))
            model:Bone("Leg", "Hip", 0.2, 0.9, 0, unpack(lie[2]))
            model:Mesh "Body"
            model:Tube {paint = "skin", between = 1, {0, 1.5, 0, 0.2, 0.1, "Hip"}, {0.2, 0.9, 0, 0.1, 0.1, "Leg"}, {0.2, 0, 0, 0}}
            model:Clip("kick", 1, function(t, turn, move)
                move("Hip", 0, -0.2 * t, 0)
                turn("Hip", 0, 20 * t, 0)
                turn("Leg", -90 * t, 0, 0)
            end)
            model:Write(arg[1] .. "/assets/" .. name .. ".glb")
        end)");
    Write("assets/folder.import", R"({ "bundle": "main" })");
    // Nothing is drawn here, so empty stages are enough.
    Write("assets/shaders/scene/Standard.shader",
          "@shader VukStandard\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
    Run((folder / "make.lua").string() + " " + folder.path.string());
    ASSERT_TRUE(Build()) << mistakes;
    std::vector<Vector3> kicks[2];
    for (const bool isCrooked : {false, true}) {
        const std::string name = isCrooked ? "crooked" : "straight";
        const auto figure = Instantiate(Load<SceneObject>("main", name));
        const auto clip = Load<AnimationClip>("main", name);
        const auto& skin = *figure->GetComponentInChildren<SkinnedMeshRenderer>();
        const Ref<Mesh> baked = New<Mesh>();
        skin.BakeMesh(*baked);
        const std::vector<Vector3> rest = skin.GetSharedMesh()->GetVertices();
        // At rest the turn of the bones must cancel out, leaving the vertices where the mesh has
        // them.
        for (size_t i = 0; i < rest.size(); ++i) EXPECT_LT(Maths::Distance(baked->GetVertices()[i], rest[i]), 1e-5f) << name;

        Rig rig;
        Rig::Pose pose;
        // The order matters: Sample fills the pose, Write puts it on the bones, and BakeMesh then
        // takes the vertices from them.
        rig.Bind(*figure->transform, std::make_shared<RigColumns>(std::array{clip}));
        rig.Sample(*clip, 1, pose);
        rig.Write(pose);
        skin.BakeMesh(*baked);
        kicks[isCrooked] = baked->GetVertices();
    }
    float foot = 0;
    for (size_t i = 0; i < kicks[0].size(); ++i) {
        // Vertices can be compared by index because both meshes come from the same tube.
        EXPECT_LT(Maths::Distance(kicks[0][i], kicks[1][i]), 1e-3f);
        foot = std::max(foot, kicks[0][i].z);
    }
    // The leg is 0.9 long and the hip turns by 20 degrees, so the foot gets about 0.9 * cos 20 =
    // 0.85 forward. The leg's offset of 0.2 to the side shifts that by at most 0.07.
    EXPECT_GT(foot, 0.7f) << "the leg is stretched forward";
}
