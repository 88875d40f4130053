/*
 * Draws the same two skinned figures in several ways and checks that the pictures agree: with the
 * pipeline, after a pass of depth, without the pipeline, and as plain meshes baked from the pose.
 * The fixture's constructor sets the scene and keeps the renderers, and Bake swaps them for still
 * copies. Baking switches the figures off, so the skinned ones have to be drawn before it.
 */
#include "support/pictures/PipelineTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "support/pictures/Figures.h"

namespace SrpEngine {

// Two bent tubes with a bumpy skin, the right one mirrored.
struct FigurePictures : PipelineTest {
    std::vector<SkinnedMeshRenderer*> figures;

    FigurePictures() {
        UseScreen(320, 240);
        UseSky();
        MakeSun({1, -1, 1.5f});
        MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1});
        MakeCamera({0, 2, -3.6f}, {0, 1, 0});

        const Ref<Mesh> mesh = Figures::MakeTube();
        const Ref<Material> skin = MakeSkin();
        for (const float side : {-1.0f, 1.0f}) {
            const Ref<SceneObject> object = SceneObject::Make("Figure");
            const Ref<SceneObject> lower = SceneObject::Make("Lower", object->transform),
                                   upper = SceneObject::Make("Upper", lower->transform);
            upper->transform->SetLocalPosition({0, 1, 0});
            upper->transform->SetLocalEulerAngles({0, 0, 60});
            object->transform->SetPosition({1.1f * side, 0, 0});
            object->transform->SetEulerAngles({0, 20, 0});
            // Side 1 gives a scale of -1 in x, which reverses the winding of the triangles; side
            // -1 gives 1. The height of 1.2 makes the scale uneven, so normals cannot be
            // transformed as plain directions are.
            object->transform->SetLocalScale({-side, 1.2f, 1});
            auto* figure = object->AddComponent<SkinnedMeshRenderer>();
            figure->SetSharedMesh(mesh.Get());
            figure->SetSharedMaterial(skin.Get());
            figure->bones = {lower->transform, upper->transform};
            figure->localBounds = {{0, 1, 0}, {2, 2, 2}};
            figures.push_back(figure);
        }
    }
    // With ridges from the lower left to the upper right, so that wrong tangents show.
    static Ref<Material> MakeSkin() {
        const Ref<Texture2D> ridges = New<Texture2D>(8, 8, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        // Column minus row, modulo 8, with 8 added so that it never gets negative: pixel 8 is
        // column 0 of row 1 and gives 7, the second colour, while pixel 9 gives 0, the first.
        for (int i = 0; i < 64; ++i)
            pixels.push_back((i % 8 + 8 - i / 8) % 8 < 4 ? Color{0.7f, 0.3f, 0.85f, 1} : Color{0.3f, 0.7f, 0.85f, 1});
        ridges->SetPixels(pixels);
        ridges->Apply();
        const Ref<Material> skin = New<Material>(*Shader::Find("VukStandard"));
        skin->SetColor({0.9f, 0.5f, 0.2f, 1});
        skin->SetTexture("_BumpMap", ridges.Get());
        skin->SetVector("_MainTex_ST", {3, 3, 0, 0});
        return skin;
    }
    void Bake() {
        for (SkinnedMeshRenderer* figure : figures) {
            const Ref<Mesh> mesh = New<Mesh>();
            figure->BakeMesh(*mesh);
            const Ref<SceneObject> object = SceneObject::Make("Baked");
            // The scale is left out because the baked vertices have to carry it already; set here
            // too, it would mirror the right figure back.
            object->transform->SetPositionAndRotation(figure->transform->GetPosition(), figure->transform->GetRotation());
            object->AddComponent<MeshFilter>()->SetSharedMesh(mesh.Get());
            object->AddComponent<MeshRenderer>()->SetSharedMaterial(figure->GetSharedMaterial());
            figure->SetEnabled(false);
        }
    }
};

TEST_F(FigurePictures, AFigureLooksTheSameHoweverItIsDrawn) {
    const auto picture = Draw();
    ExpectPicture("figures");
    asset->optimizeSetting->preZSetting = {.usePreZ = true, .onlyAlphaTest = false};
    EXPECT_EQ(Draw(), picture) << "after a pass of depth";
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    EXPECT_EQ(Draw(), picture) << "without the pipeline";
    Bake();
    // Baked vertices may be rounded differently from skinned ones, so a few pixels may differ.
    EXPECT_LT(CountDifferences(Draw(), picture), 30);
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
    EXPECT_LT(CountDifferences(Draw(), picture), 30);
}

} // namespace SrpEngine
