/*
 * Checks the looks of skinned figures by what is drawn in the end. MakeFigure builds a tube bent
 * by two bones and gives it an ActorRender, and the tests start effects on it and run frames. The
 * first test compares a whole scene with a stored picture; the second hides the figure itself and
 * measures how much shadow is left as it vanishes.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "support/pictures/Figures.h"
#include "support/pictures/PipelineTest.h"
#include "world/looks/ActorRender.h"
#include "world/looks/CharacterGhost.h"

namespace SrpEngine {

using Client::ActorRender;
using Client::CharacterGhost;

// Three figures on a lawn before a wall: one is grey, one half faded, and one has left ghosts behind.
struct LookPictures : PipelineTest {
    static SceneObject& MakeFigure(const Vector3& position) {
        const Ref<SceneObject> figure = SceneObject::Make("Figure"), lower = SceneObject::Make("Lower", figure->transform),
                               upper = SceneObject::Make("Upper", lower->transform);
        upper->transform->SetLocalPosition({0, 1, 0});
        upper->transform->SetLocalEulerAngles({0, 0, 30});
        figure->transform->SetPosition(position);
        auto* mesh = figure->AddComponent<SkinnedMeshRenderer>();
        mesh->SetSharedMesh(Figures::MakeTube().Get());
        mesh->bones = {lower->transform, upper->transform};
        mesh->localBounds = {{0, 1, 0}, {2, 2, 2}};
        const Ref<Material> skin = New<Material>(*Shader::Find("scene/Actor_Pbr"));
        skin->SetColor({0.9f, 0.4f, 0.2f, 1});
        mesh->SetSharedMaterial(skin.Get());
        // As the list is set while the figure is inactive, the actor has it from its first
        // activation on.
        figure->SetActive(false);
        figure->AddComponent<ActorRender>()->SetRenderList({{mesh, skin, skin, skin}});
        figure->SetActive(true);
        return *figure;
    }
};

TEST_F(LookPictures, GreyFadedAndFollowedByGhosts) {
    UseScreen(400, 240);
    UseSky();
    MakeSun({1, -1, 1.5f});
    MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1});
    SceneObject& wall = MakeThing(PrimitiveType::Cube, {-0.4f, 0.6f, 2}, {0.1f, 0.2f, 0.6f, 1});
    wall.transform->SetLocalScale({1.5f, 1.2f, 0.5f});
    MakeCamera({0, 1.8f, -5}, {0, 1, 0});

    MakeFigure({-2.2f, 0, 0}).GetComponent<ActorRender>()->SetIsGray(true);
    MakeFigure({-0.6f, 0, 0}).GetComponent<ActorRender>()->PlayFadeEffect(false, 1, {});
    SceneObject& runner = MakeFigure({0.8f, 0, 0});
    auto& ghosts = *CharacterGhost::Bind(runner);
    ghosts.material = New<Material>(*Shader::Find("effects/Ghost"));
    ghosts.SetSpeedFactor(0.001f);
    ghosts.ShowGhost(0, 3, 0, 0);
    // 25 frames of 0.02 s bring the fade of 1 s to its half. The runner moves after each of the
    // first three, so the first frame still finds it at x = 0.8, and it ends at 2.15.
    for (int i = 0; i < 25; ++i) {
        Frame::Run();
        if (i < 3) runner.transform->Translate({0.45f, 0, 0});
    }
    ExpectPicture("looks");
    Client::MaterialMgr::Instance().OnGameStop();
}

TEST_F(LookPictures, AShadowGoesWithItsFigure) {
    asset->shadow.isSupportShadow = true;
    MakeSun({0, -1, 0}).shadows = LightShadows::Hard;
    MakeThing(PrimitiveType::Plane, {});
    const SceneObject& figure = MakeFigure({});
    figure.GetComponent<Renderer>()->renderingLayerMask = 4; // nothing but its shadow
    // Looks straight down. The tiny z keeps the direction from being parallel to the up axis,
    // which would leave the turn of the camera undefined.
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 5, 0}, {0, 0, 0.001f});
    camera.orthographic = true;
    camera.orthographicSize = 1;
    // Runs the frames and counts dark bytes, not pixels: a pixel in shadow adds one for each of
    // its channels below 200.
    const auto shade = [&](int frames) {
        const std::vector<std::byte> pixels = Draw(frames);
        return std::ranges::count_if(pixels, [](std::byte value) { return std::to_integer<int>(value) < 200; });
    };
    const auto whole = shade(1);
    EXPECT_GT(whole, 500);
    const Ref<Texture2D> noise = New<Texture2D>(16, 16, TextureFormat::RGBA32, false);
    std::vector<Color> pixels;
    // 97 is odd, so i * 97 % 256 takes each value from 0 to 255 once, in scattered order: 0, 97,
    // 194, 35. With such even noise the dissolve has a different threshold at each texel.
    for (int i = 0; i < 256; ++i) pixels.push_back(Color::white * (static_cast<float>(i * 97 % 256) / 256));
    noise->SetPixels(pixels);
    noise->Apply();
    auto& looks = *figure.GetComponent<ActorRender>();
    for (const bool dissolves : {false, true}) {
        dissolves ? looks.PlayDissolveEffect(noise.Get()) : looks.PlayFadeEffect(false, 1, {});
        const auto some = shade(30);
        EXPECT_LT(some, whole) << dissolves;
        EXPECT_GT(some, 0) << dissolves;
        // With the 30 before, these are 70 frames or 1.4 s, past the end of a fade of 1 s.
        EXPECT_EQ(shade(40), 0) << dissolves;
        looks.StopAllRenderEffects();
        // The very same count as at the start: no part of the effect may outlast the stop, or the
        // second round would begin from a thinner shadow.
        EXPECT_EQ(shade(1), whole) << dissolves;
    }
    Client::MaterialMgr::Instance().OnGameStop();
}

} // namespace SrpEngine
