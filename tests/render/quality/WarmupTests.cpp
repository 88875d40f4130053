/*
 * Checks that the warmup works through shader collections and texts over several frames, reports
 * its progress as a fraction and ends once, even if things are missing. A test hands over its
 * work, then Run starts it and lets frames pass. The callbacks cannot capture, so they write to
 * statics that the constructor resets.
 */
#include "builder/ProjectFolder.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/quality/WarmupMgr.h"

using namespace Engine;
using Client::WarmupMgr;

namespace {

struct WarmupTest : ProjectFolder {
    static inline std::vector<float> progress;
    static inline int ends, errors;

    WarmupMgr* manager = SceneObject::Make("Root")->AddComponent<WarmupMgr>();

    WarmupTest() {
        Frame::Clear();
        Frame::AddSceneSteps();
        progress.clear();
        ends = errors = 0;
        manager->Initilize(
            +[](float now) { progress.push_back(now); }, +[] { ++ends; });
        Debug::messageReceived += &Count;
    }
    ~WarmupTest() override {
        // Count is static and would go on counting the errors of later tests.
        Debug::messageReceived -= &Count;
        SceneManager::UnloadAll();
        Frame::Clear();
    }
    static void Count(const std::string&, const std::string&, LogType type) { errors += type == LogType::Error; }

    Ref<AssetBundle> MakeBundle(const std::string& names) {
        Write("assets/folder.import", R"({ "bundle": "warmup" })");
        Write("assets/warmupconfig.asset", R"({ "ShaderWarmupConfig": { "variantCollections": [)" + names + "] } }");
        for (const char* name : {"one", "two", "three"})
            Write("assets/" + std::string(name) + ".asset", R"({ "ShaderVariantCollection": {} })");
        EXPECT_TRUE(Build()) << mistakes;
        return AssetBundle::LoadFromFile(options.out / "server/warmup");
    }
    static Ref<SrpEngine::TextWarmupSetting> MakeTexts(int count) {
        const auto setting = ScriptableObject::CreateInstance<SrpEngine::TextWarmupSetting>();
        setting->textList.resize(static_cast<size_t>(count));
        return setting;
    }
    void Run() {
        // A weak reference, since the manager is expected to be gone at the end and the plain
        // pointer would dangle.
        const WeakRef<WarmupMgr> running = manager;
        manager->StartWarmUp();
        manager->StartWarmUp(); // it has begun
        for (int frame = 0; frame < 20; ++frame) Frame::Run();
        EXPECT_EQ(ends, 1);
        EXPECT_FALSE(running) << "it is done";
    }
};

TEST_F(WarmupTest, TellsHowFarItIs) {
    const Ref<AssetBundle> bundle = MakeBundle(R"("One", "two", "three")");
    manager->WarmupShader(bundle.Get());
    manager->WarmupShader(nullptr); // the first call counts
    manager->WarmupText(MakeTexts(3).Get());
    Run();
    // Shaders fill the first half, a sixth for each of three collections. The three texts bring
    // the second half in one step.
    EXPECT_EQ(progress, (std::vector{0.5f / 3, 1.0f / 3, 0.5f, 1.0f}));
    EXPECT_EQ(errors, 0);
}

TEST_F(WarmupTest, EndsWhateverIsMissing) {
    const Ref<AssetBundle> bundle = MakeBundle(R"("one", "lost", "two")");
    manager->WarmupShader(bundle.Get());
    EXPECT_EQ(errors, 1);
    bundle->Unload(true); // under its feet
    Run();
    // The lost collection is dropped with one error, so the two left count a quarter each. Without
    // texts the progress stays at a half, yet the end is still told.
    EXPECT_EQ(progress, (std::vector{0.25f, 0.5f}));
}

TEST_F(WarmupTest, EndsWithNothingToDo) {
    manager->WarmupShader(nullptr);
    manager->WarmupText(nullptr);
    EXPECT_EQ(errors, 2);
    Run();
    EXPECT_EQ(progress, std::vector<float>());
}

} // namespace
