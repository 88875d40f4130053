#include "builder/ProjectFolder.h"
#include "engine/content/ContentScenes.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

struct BakeTest : ProjectFolder {
    std::vector<Ref<SceneObject>> roots;
    Ref<Object> settings;

    ~BakeTest() override {
        for (const Ref<SceneObject>& root : roots) Objects::End(*root);
    }

    // A wall on a floor of 10 x 10 units.
    void WriteField(const std::string& lightmaps) {
        Write("assets/field.scene", R"({ "settings": { "lightmaps": )" + lightmaps + R"( },
  "objects": [{ "name": "Main", "children": [{ "name": "Models", "children": [
    { "name": "Floor", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
    { "name": "Wall", "components": [{ "Transform": { "localPosition": [0, 1, 0], "localScale": [0.2, 2, 6] } },
                                     { "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {} }] },
    { "name": "Roof", "active": false, "components": [{ "Transform": { "localPosition": [0, 9, 0] } },
                                     { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] } ] }] }] })");
    }
    void Open() {
        AssetBundle::LoadFromFile(options.out / "server/scenes/map/field");
        auto content = ContentScenes().Open("field").make();
        roots = std::move(content.roots);
        settings = std::move(content.settings);
    }
    // What shaders read for a place in the mesh's lightmap.
    Color LightOn(const std::string& name, const Vector2& uv) const {
        const auto& renderer = *roots[0]->transform->Find("Models/" + name)->sceneObject->GetComponent<Renderer>();
        const Vector4& place = renderer.lightmapScaleOffset;
        const auto& lightmaps = static_cast<RenderSettings&>(*settings).lightmaps;
        return lightmaps.at(static_cast<size_t>(renderer.lightmapIndex))
                   .lightmapColor->Sample(uv.x * place.x + place.z, uv.y * place.y + place.w) *
               2;
    }
};

TEST_F(BakeTest, LightmapsHoldSunAndSky) {
    // The sun shines red from the left, at 45 degrees; the sky is blue.
    WriteField(R"({ "bake": "Lightmaps", "lights": [{ "sun": [45, 90, 0], "color": "#FF0000", "sky": "#0000FF" }] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const Color lit = LightOn("Floor", {0.2f, 0.5f}), shaded = LightOn("Floor", {0.6f, 0.5f}), behind = LightOn("Floor", {0.6f, 0.95f});
    EXPECT_NEAR(lit.r, 0.707f, 0.02f);
    EXPECT_GT(lit.b, 0.9f);
    EXPECT_EQ(shaded.r, 0);
    EXPECT_LT(shaded.b, 0.8f) << "the wall hides a part of the sky";
    EXPECT_NEAR(behind.r, 0.707f, 0.02f) << "the wall does not reach that far";
    EXPECT_EQ(roots[0]->transform->Find("Models/Roof")->sceneObject->GetComponent<Renderer>()->lightmapIndex, -1);
}

TEST_F(BakeTest, HoursLieSideBySide) {
    WriteField(R"({ "bake": "Lightmaps", "lights": [{ "sun": [90, 0, 0], "color": "#FF0000", "sky": "#000000" },
                                                    { "sun": [90, 0, 0], "color": "#00FF00", "sky": "#000000" }] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const float half = 0.5f / roots[0]->transform->Find("Models/Floor")->sceneObject->GetComponent<Renderer>()->lightmapScaleOffset.x;
    const Color morning = LightOn("Floor", {0.2f, 0.5f}), evening = LightOn("Floor", {0.2f + half, 0.5f});
    EXPECT_TRUE(morning.r > 0.98f && morning.g == 0);
    EXPECT_TRUE(evening.g > 0.98f && evening.r == 0);
}

TEST_F(BakeTest, MistakesAreReported) {
    for (const auto& [lightmaps, mistake] : std::initializer_list<std::pair<const char*, const char*>>{
             {R"({ "bake": "Lightmap" })", "there is no such bake for this field"},
             {R"({ "bake": "Lightmaps", "lights": [] })", "expected the light of 1, 2 or 4 hours"},
             {R"({ "bake": "Lightmaps", "lights": [{ "sun": [1, 2], "color": "#FFFFFF", "sky": "#FFFFFF" }] })", "expected 3 numbers"},
         }) {
        WriteField(lightmaps);
        EXPECT_FALSE(Build());
        EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistakes;
    }
}

} // namespace
