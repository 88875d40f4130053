/*
 * Checks how a chosen quality level brings its render pipeline and settings, who hears of the
 * change, and how the player's shadow choices reach the pipelines and leave them again. The
 * fixture loads four levels over three pipelines, two of the levels sharing one. Restart plays the
 * end of a game and Load the start of the next, so a test can tell what outlives the config: the
 * chosen level does, edits to the pipelines do not.
 */
#include "render/quality/QualityConfig.h"

#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/object/text/Format.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace SrpEngine;
using Kestrom::QualityConfig;

namespace {

struct QualityConfigTest : testing::Test {
    // Static because the listeners are lambdas without captures, turned into plain function
    // pointers.
    static inline std::string heard;

    const Ref<VukRenderPipelineAsset> dear = MakePipeline(true), fair = MakePipeline(true), cheap = MakePipeline(false);
    Ref<QualityConfig> config;

    QualityConfigTest() {
        dear->shadow.shadowCascades = ShadowCascadesOption::TwoCascades;
        fair->shadow.useScreenShadow = true;
        heard.clear();
        Load();
    }
    ~QualityConfigTest() override {
        // With the config gone, setting level 0 just stores the number, so the next test starts
        // from level 0 and no pipeline is touched on the way.
        Restart();
        QualityConfig::SetQualityLevel(0);
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        QualitySettings::Use(nullptr);
    }

    static Ref<VukRenderPipelineAsset> MakePipeline(bool hasShadows) {
        const auto pipeline = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
        pipeline->shadow.isSupportShadow = hasShadows;
        return pipeline;
    }
    // As content does it: filled first, then enabled.
    void Load() {
        config = New<QualityConfig>();
        config->levels = {{.name = "Best", .renderPipeline = dear},
                          {.name = "Good", .renderPipeline = dear, .lodBias = 1},
                          {.name = "Low", .renderPipeline = cheap, .lodBias = 0.5f},
                          {.name = "Fair", .renderPipeline = fair}};
        config->Enable();
    }
    void Restart() {
        QualityConfig::ClearInstance();
        QualityConfig::OnGameStop();
        config = nullptr;
        Objects::Sweep();
    }
};

TEST_F(QualityConfigTest, ALevelBringsItsPipelineAndItsSettings) {
    EXPECT_EQ(QualityConfig::Instance(), config.Get());
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), dear.Get());
    EXPECT_EQ(QualitySettings::GetRenderPipeline(), dear.Get());
    // Best leaves lodBias out, so 2 is what a level gets without one.
    EXPECT_EQ(QualitySettings::Current().lodBias, 2);
    QualityConfig::SetQualityLevel(2);
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), cheap.Get());
    EXPECT_EQ(QualitySettings::Current().lodBias, 0.5f);
    QualityConfig::SetQualityLevel(7); // nobody knows what that is
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), cheap.Get());

    // Names are matched by case and a miss gives null, whereas an index past the last level
    // throws.
    EXPECT_EQ(config->GetLevel("Good"), &config->GetLevel(1));
    EXPECT_EQ(config->GetLevel("good"), nullptr);
    EXPECT_THROW(config->GetLevel(4), std::out_of_range);

    Restart();
    EXPECT_EQ(QualityConfig::Instance(), nullptr);
    // The 7 was not kept, and the 2 outlives the config.
    EXPECT_EQ(QualityConfig::GetQualityLevel(), 2);
    QualityConfig::SetQualityLevel(1);
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), cheap.Get()) << "nothing is loaded";
    Load();
    // Level 1 was merely noted while nothing was loaded. Load applies it, and index 1 is Good,
    // which uses dear.
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), dear.Get());
}

TEST_F(QualityConfigTest, AllListenersHearOfAChangeInTheirOrder) {
    static Ref<QualityConfig::Listener> once;
    static const auto hear = [](const char* name) { heard += Format("{0}{1} ", name, QualityConfig::GetQualityLevel()); };
    // This listener takes itself out and adds another while the listeners are being called. The
    // one added waits for the next change, and b is still reached.
    once = QualityConfig::ListenQualityChanged(+[] {
        hear("a");
        QualityConfig::UnlistenQualtiy(once.Get());
        QualityConfig::ListenQualityChanged(+[] { hear("new"); });
    });
    QualityConfig::ListenQualityChanged(+[] { throw std::runtime_error("no"); });
    QualityConfig::ListenQualityChanged({});
    QualityConfig::ListenQualityChanged(+[] { hear("b"); });
    QualityConfig::SetQualityLevel(1);
    QualityConfig::SetQualityLevel(1);
    QualityConfig::SetQualityLevel(2);
    // The first change gives a1 and b1 despite the throwing and the empty listener, the repeated
    // level 1 gives nothing, and level 2 gives b2 and new2.
    EXPECT_EQ(heard, "a1 b1 b2 new2 ");
    QualityConfig::UnlistenQualtiy(once.Get());
    QualityConfig::UnlistenQualtiy(nullptr);
    once = nullptr;
    Restart();
    QualityConfig::SetQualityLevel(0);
    EXPECT_EQ(heard, "a1 b1 b2 new2 ");
}

TEST_F(QualityConfigTest, ShadowsThatThePlayerHasSwitchedOffComeBack) {
    const auto expect = [&](bool hasShadows) {
        const PipelineShadowSetting& shadow = SRPEngine::GetPipelineAsset()->shadow;
        EXPECT_EQ(shadow.isSupportShadow, hasShadows);
        EXPECT_EQ(shadow.useScreenShadow, hasShadows && SRPEngine::GetPipelineAsset() == fair.Get());
    };
    // The first round ends with shadows off. The second expects them on at its start, so the
    // choice must not pass into the next game.
    for (int game = 0; game < 2; ++game) {
        QualityConfig::SetQualityLevel(0);
        expect(true);
        QualityConfig::SetEnableShadow(false);
        expect(false);
        config->ModifyShadowDistance(20, true);
        EXPECT_EQ(dear->shadow.shadowDistance, 70) << "there are none";
        QualityConfig::SetQualityLevel(1); // with the same pipeline
        expect(false);
        QualityConfig::SetQualityLevel(3); // for the first time
        expect(false);
        QualityConfig::SetEnableShadow(true);
        expect(true);
        // The cheap pipeline has no shadows of its own, and switching shadows on does not give it
        // some.
        QualityConfig::SetQualityLevel(2);
        expect(false);
        QualityConfig::SetQualityLevel(1);
        expect(true);
        QualityConfig::SetEnableShadow(false);
        Restart();
        Load();
    }
}

TEST_F(QualityConfigTest, ShadowsFollowThePlayerOnlyAsLongAsTheGameLasts) {
    const PipelineShadowSetting& shadow = dear->shadow;
    config->ModifyShadowDistance(20, true);
    EXPECT_EQ(shadow.shadowDistance, 20);
    EXPECT_EQ(shadow.GetCascadesCount(), 4);
    EXPECT_EQ(shadow.csSplit2, 18);
    EXPECT_TRUE(shadow.isSupportSoftShadow);
    config->ModifyShadowDistance(40, false);
    EXPECT_EQ(shadow.GetCascadesCount(), 1);
    EXPECT_EQ(shadow.csSplit2, 18);
    EXPECT_EQ(shadow.GetShadowMapRTSize(), 1024);
    // Leaving dear before the game stops shows that a pipeline no longer in use gets its values
    // back as well.
    QualityConfig::SetQualityLevel(2);
    Restart();
    EXPECT_EQ(shadow.shadowDistance, 70);
    EXPECT_EQ(shadow.GetCascadesCount(), 2);
    EXPECT_EQ(shadow.csSplit2, 10);
}

} // namespace
