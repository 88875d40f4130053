/*
 * Checks two kinds of estimate by worked numbers: how many particles live at once and how much
 * they cover, and which part of a texture holds something to see. The particle systems live in a
 * scene that the fixture clears; the rest needs only textures and rectangles.
 */
#include "engine/scene/SceneManager.h"
#include "render/quality/ParticleSystemUtil.h"
#include "render/quality/TextureFillRateUtil.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::ParticleSystemUtil;
using Client::TextureFillRateUtil;

namespace {

struct ParticleSystemUtilTest : testing::Test {
    ~ParticleSystemUtilTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
    }
    // The scene owns the particle system, so the reference holds until the fixture unloads it.
    static ParticleSystem& Make(float delay, float lifetime, float size) {
        ParticleSystem& particle = *SceneObject::Make("Smoke")->AddComponent<ParticleSystem>();
        particle.main.startDelay = delay, particle.main.startLifetime = lifetime, particle.main.startSize = size;
        return particle;
    }
};

TEST_F(ParticleSystemUtilTest, CountsWhatLivesAtOnce) {
    ParticleSystem& particle = Make(0, 2.5f, 1);
    const auto count = [&] { return ParticleSystemUtil::CalcParticleCountInPerSecond(particle); };
    EXPECT_EQ(count(), 25);
    particle.main.startLifetime.mode = MinMaxMode::TwoConstants;
    particle.main.startLifetime.constantMin = 0.51f;
    // The mean lifetime is (0.51 + 2.5) / 2 = 1.505 seconds; at 10 particles a second that is
    // 15.05, rounded up to 16.
    EXPECT_EQ(count(), 16);
    particle.emission.bursts = {{.maxCount = 40}, {.maxCount = 500}};
    EXPECT_EQ(count(), 61);
    particle.main.maxParticles = 50;
    EXPECT_EQ(count(), 50);
    particle.emission.enabled = false;
    EXPECT_EQ(count(), 0);
}

TEST_F(ParticleSystemUtilTest, FindsTheMomentWhenEffectsCoverMost) {
    ParticleSystem &longOne = Make(0, 5, 1), &shortOne = Make(1, 1, 2); // 50 and 10 particles
    const std::array<const ParticleSystem*, 2> both = {&longOne, &shortOne};
    // From second 1 to 2 both are alive: 50 particles of size 1 and 10 of size 2 make 50 + 20.
    EXPECT_EQ(ParticleSystemUtil::CaleParticleMaxTotalSize(both), 70);
    longOne.sizeOverLifetime = {true, {}};
    longOne.sizeOverLifetime.size.mode = MinMaxMode::Curve;
    longOne.sizeOverLifetime.size.curveMax = AnimationCurve::Linear(0, 0, 4, 4);
    // The size now grows to 4, so 50 * 4 = 200. Adding the peaks of both would give 220, though
    // they never meet.
    EXPECT_EQ(ParticleSystemUtil::CaleParticleMaxTotalSize(both), 200) << "late, when the other one is gone";
    EXPECT_EQ(ParticleSystemUtil::CalcParticlePlanMaxSize(longOne), 4);
    EXPECT_EQ(ParticleSystemUtil::CaleParticleMaxTotalSize({}), 0);
}

// Blocks of 4 x 4 pixels, empty but for those with something to see.
Ref<Texture2D> MakePicture(int width, int height, std::initializer_list<std::pair<int, int>> filledPixels) {
    std::vector<std::byte> blocks(static_cast<size_t>(width * height));
    for (const auto& [x, y] : filledPixels) {
        // DXT5 keeps 16 bytes for each block, one for each pixel. Pixel (20, 32) of a picture 64
        // wide is in block 5 + 8 * 16 = 133, at byte 2128.
        std::byte* block = &blocks[static_cast<size_t>((x / 4 + y / 4 * (width / 4)) * 16)];
        // The first end values of alpha and of colour. All indices are zero and choose them, so
        // the whole block becomes visible.
        block[0] = block[8] = std::byte{255};
    }
    const Ref<Texture2D> picture = New<Texture2D>(width, height, TextureFormat::DXT5, false);
    picture->SetRawTextureData(blocks);
    return picture;
}

TEST(TextureFillRateUtil, FindsWhereThereIsSomethingToSee) {
    const auto find = [](const Ref<Texture2D>& picture, int depth) {
        return TextureFillRateUtil::GetTextureFillRect(picture.Get(), depth);
    };
    EXPECT_EQ(find(nullptr, 8), Rect());
    EXPECT_EQ(find(New<Texture2D>(64, 32), 8), (Rect{0, 0, 64, 32}));
    EXPECT_EQ(find(MakePicture(64, 64, {}), 8), (Rect{24, 32, 16, 0}));
    // The left and lower edges go down from 20 and 12 to multiples of 8, 16 and 8. The other two
    // mirror them about the middle, at 48 and 56.
    EXPECT_EQ(find(MakePicture(64, 64, {{20, 32}, {32, 12}}), 8), (Rect{16, 8, 32, 48}));
    EXPECT_EQ(find(MakePicture(64, 64, {{0, 0}}), 8), (Rect{0, 0, 64, 64}));
    EXPECT_EQ(find(MakePicture(64, 28, {}), 0), (Rect{30, 15, 4, 0})) << "never less than nothing";
}

TEST(TextureFillRateUtil, CellsLieAlongTheEdges) {
    std::vector<Rect> cells;
    TextureFillRateUtil::CalcCheckRects({10, 20, 9, 7}, cells, true, 3, 3);
    EXPECT_EQ(cells, (std::vector<Rect>{{10, 20, 3, 3}, {10, 23, 3, 3}, {16, 20, 3, 3}, {16, 23, 3, 3}}));
    cells.clear();
    TextureFillRateUtil::SplitCheckAroundRect({0, 0, 9, 7}, cells, 4, 3);
    EXPECT_EQ(cells, (std::vector<Rect>{{0, 0, 3, 2}, {0, 3, 3, 2}, {4, 0, 3, 2}}));
}

} // namespace
