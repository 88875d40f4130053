/*
 * Checks how requests for objects in bundles are queued, answered, shared and given back, with
 * plain functions doing what scripts would do. The delegates write "+name" and "-name" into calls
 * and the answers go into got, so comparing strings shows both what happened and in which order. A
 * test asks, hands the bundle over itself through OnBundleLoaded, and lets Frames pass, since
 * waiting requests are answered during frames. The last two tests turn to the choice between
 * loaders and to the recycle bin, singletons that those tests dispose of at their end.
 */
#include "AssetsTest.h"
#include "assets/loaders/AssetABDelegateLoader.h"
#include "assets/loaders/AssetDelegateLoader.h"
#include "assets/loaders/AssetRecycleBin.h"
#include "assets/loaders/Loaders.h"
#include "engine/content/Resources.h"

using namespace Kestrom;
using namespace SrpEngine::Modules;

namespace {

// File-wide because the delegates are plain function pointers and cannot capture the fixture. The
// constructor has to clear it, or a test would read the marks of the one before.
std::string calls; // of what scripts would supply

// "trees" holds three pictures, whose sprites stand for the meshes of a model.
struct LoaderTest : AssetsTest {
    const Ref<AssetABDelegateLoader> loader = New<AssetABDelegateLoader>();
    std::string got;

    LoaderTest() {
        for (const char* name : {"oak", "elm", "fir"}) WritePicture("assets/trees/" + std::string(name) + ".png", 1, {{0, 255, 0, 255}});
        Frame::At(Phase::Frame, "loaders", [] {
            Loaders::Instance().Step();
            AssetRecycleBin::Instance().Step();
        });
        // The unary plus turns each lambda into a function pointer. "+" marks a bundle asked for,
        // a trailing "~" an asynchronous request and "-" a bundle given back.
        loader->loadAssetBundleDel = +[](std::string name, bool async) { calls += "+" + name + (async ? "~" : ""); };
        loader->releaseAssetBundleDel = +[](std::string name) { calls += "-" + name; };
        calls.clear();
    }
    // For some tests this is the second Dispose, so it has to bear being repeated.
    ~LoaderTest() override { loader->Dispose(); }

    // Notes "<name>" for an object and "!" for none.
    IAssetLoader::Complete Note() {
        return [this](Object* object) { got += object ? object->name + " " : "! "; };
    }
    // The name serves as asset and sub-asset name alike, which is why the log shows it twice. The
    // result is the number that StopLoad takes.
    int Ask(const std::string& name, bool async = false) {
        return async ? loader->LoadObjectAsync("trees", name, name, Sprite::StaticType(), Note())
                     : loader->LoadObject("trees", name, name, Sprite::StaticType(), Note());
    }
    // Loads the built file directly instead of waiting for loadAssetBundleDel, so the test decides
    // when the bundle arrives, or that it comes unasked. An ASSERT would not compile here, as it
    // returns nothing from a function that has a result.
    Ref<AssetBundle> BringBundle() {
        EXPECT_TRUE(Build()) << mistakes;
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(options.out / "server/trees");
        loader->OnBundleLoaded("trees", bundle.Get());
        return bundle;
    }
    static size_t Sprites() { return Resources::FindObjectsOfTypeAll(Sprite::StaticType()).size(); }
};

TEST_F(LoaderTest, RequestsWaitForTheirBundleAndComeAFewAFrame) {
    loader->loadSetting.loadAssetPerFrame = 2;
    for (const char* name : {"oak", "elm", "fir"}) Ask(name);
    Ask("yew", true);
    Frames(3);
    // Four requests ask for the bundle once. The first was synchronous, so there is no "~"
    // although yew asked asynchronously.
    EXPECT_EQ(calls + got, "+trees");
    const Ref<AssetBundle> bundle = BringBundle();
    Frames(1);
    EXPECT_EQ(got, "oak elm ");
    Frames(3);
    EXPECT_EQ(got, "oak elm fir ! ");
    EXPECT_EQ(log, "[ABAssetPool] 加载LOD模型失败！！！: bundleName=trees, assetName=yew, subAssetName=yew\n");
}

TEST_F(LoaderTest, ObjectsStayForAWhileAndTheBundleGoesWithTheLast) {
    loader->loadSetting.cacheTime = 10;
    const Ref<AssetBundle> bundle = BringBundle();
    EXPECT_EQ(calls, "-trees") << "nobody has asked for it";
    Ask("oak", true);
    loader->OnBundleLoaded("trees", bundle.Get());
    // Stopped before a frame could answer it. Elm is loaded all the same, but has no user and
    // leaves when its cache time is over.
    const int stopped = Ask("elm");
    loader->StopLoad(stopped);
    Frames(4);
    EXPECT_EQ(got, "oak ");
    const Ref<Object> oak = bundle->LoadAsset("oak", Sprite::StaticType());
    Ask("oak");
    Frames(1);
    // Oak was answered twice, so two releases are right; the third finds no use left and is
    // logged.
    loader->ReleaseObject(oak.Get());
    loader->ReleaseObject(oak.Get());
    loader->ReleaseObject(oak.Get());
    EXPECT_EQ(log, "[AssetPool]Bug! 释放一个正在释放的资源 oak\n");
    // 190 frames at 20 a second are 9.5 seconds, just short of cacheTime, so this request still
    // finds oak. The 20 frames after it carry elm past its ten seconds.
    Frames(190);
    Ask("oak");
    Frames(20);
    EXPECT_EQ(Sprites(), 1u) << "the one that nobody waited for has left";
    loader->ReleaseObject(oak.Get());
    Frames(190);
    EXPECT_EQ(calls, "-trees+trees~");
    Frames(20);
    EXPECT_EQ(calls, "-trees+trees~-trees");
    EXPECT_FALSE(oak);
}

TEST_F(LoaderTest, ABundleOfWhichNothingLoadsGoesBack) {
    const Ref<AssetBundle> bundle = BringBundle();
    Ask("yew");
    loader->OnBundleLoaded("trees", bundle.Get());
    Frames(2);
    // The first "-trees" answers the bundle that came unasked; the pair after it is the request
    // for yew and the return once that had failed.
    EXPECT_EQ(got + calls, "! -trees+trees-trees");
}

TEST_F(LoaderTest, ABundleThatScriptsCloseTooEarlyIsAskedForAgain) {
    Ask("oak");
    const Ref<AssetBundle> bundle = BringBundle();
    Frames(1);
    // Unloading with true destroys oak as well, while the loader still counts a use of it. The
    // next frame gives the bundle back, so the second request starts over with "+trees".
    bundle->Unload(true);
    Frames(1);
    Ask("oak");
    loader->OnBundleLoaded("trees", AssetBundle::LoadFromFile(options.out / "server/trees").Get());
    Frames(1);
    EXPECT_EQ(got + calls, "oak oak +trees-trees+trees");
}

TEST_F(LoaderTest, WhoGetsAnObjectMayAskForMoreOrEndTheLoader) {
    const Ref<AssetBundle> bundle = BringBundle();
    // These requests come from inside an answer, while the loader is in the middle of its step,
    // and twenty of them name new bundles. Elm is in the bundle at hand and gets its answer in the
    // same frame.
    loader->LoadObject("trees", "oak", "oak", Sprite::StaticType(), [&](Object*) {
        for (int i = 0; i < 20; ++i) loader->LoadObject("wood" + std::to_string(i), "", "", Sprite::StaticType(), Note());
        Ask("elm");
    });
    loader->OnBundleLoaded("trees", bundle.Get());
    Frames(1);
    EXPECT_EQ(got, "elm ");
    loader->LoadObject("trees", "fir", "fir", Sprite::StaticType(), [&](Object*) { loader->Dispose(); });
    Frames(1);
    // "elm " has four characters and each of the twenty wood requests adds the two of "! ", 44 in
    // all. The answer for fir notes nothing.
    EXPECT_EQ(got.size(), 4u + 20 * 2) << "all others get none";
    loader->ReleaseObject(bundle->LoadAsset("elm", Sprite::StaticType()).Get());
    EXPECT_EQ(log, "[AssetPool] GetAssetPool Fail! elm\n");
}

TEST_F(LoaderTest, ErrorsAtItsEndTakeNothingFromOthers) {
    const Ref<AssetBundle> bundle = BringBundle();
    loader->releaseAssetBundleDel = +[](std::string name) {
        calls += "-" + name;
        throw std::runtime_error("in release");
    };
    int third = 0;
    // Captures third by reference, so it sees the number that is assigned only after both requests
    // were made.
    const auto fail = [&](Object*) {
        got += "! ";
        loader->StopLoad(third);
        Ask("elm");
        throw std::runtime_error("in answer");
    };
    calls.clear();
    for (const char* name : {"a", "b"}) {
        loader->LoadObject(name, "", "", Sprite::StaticType(), fail);
        loader->OnBundleLoaded(name, bundle.Get());
    }
    third = Ask("oak");
    loader->Dispose();
    // An error in one release or answer keeps none of the others from running. Oak adds no "!"
    // because the first answer stopped it, its bundle was not delivered again and so has no "-",
    // and the requests for elm made during Dispose get no answer.
    EXPECT_EQ(calls + got, "+a+b+trees-a-b! ! ");
}

TEST_F(LoaderTest, UsersHearOfTheChosenLoader) {
    Loaders& loaders = Loaders::Instance();
    static IAssetLoader* chosen;
    loaders.AddUser([](IAssetLoader* one) { chosen = one; });
    const Ref<AssetDelegateLoader> scripts = New<AssetDelegateLoader>();
    EXPECT_EQ(chosen, nullptr);
    loaders.SetABLoader(scripts.Get());
    EXPECT_EQ(chosen, scripts.Get());
    loaders.SetLodLoader(loader.Get());
    EXPECT_EQ(chosen, loader.Get());
    loaders.SetIsABMode(false);
    EXPECT_EQ(chosen->LoadObject("", "", "", Sprite::StaticType(), Note()), 0);
    loaders.SetIsABMode(true);

    const int first = scripts->LoadObject("a", "b", "c", Sprite::StaticType(), Note());
    EXPECT_GT(Ask("oak"), first);
    const Ref<Object> object = New<Sprite>();
    object->name = "mesh";
    scripts->releaseObjectDel = +[](Object* given) { calls += "-" + given->name; };
    scripts->OnObjectLoaded(first, object.Get());
    // The line before has used up this number. A second object has no taker and goes back through
    // releaseObjectDel, while a null leaves nothing to return, hence a single "-mesh".
    scripts->OnObjectLoaded(first, object.Get());
    scripts->OnObjectLoaded(first, nullptr);
    EXPECT_EQ(got + calls, "! mesh +trees-mesh");
    loaders.Dispose();
    EXPECT_EQ(chosen, nullptr);
}

TEST_F(LoaderTest, TheBinKeepsWhatIsOftenUsedForLonger) {
    AssetRecycleBin& bin = AssetRecycleBin::Instance();
    bin.assetBundleAddRefDel = [](const std::string& name) { calls += "+" + name; };
    bin.assetBundleDelRefDel = [](const std::string& name) { calls += "-" + name; };
    const Ref<Object> oak = New<Sprite>(), elm = New<Sprite>();
    EXPECT_FALSE(bin.Recycle("trees", "oak", oak.Get()));
    bin.RegisterAssetBundle("trees");
    EXPECT_FALSE(bin.Recycle("trees", "oak", nullptr) || bin.Recycle("trees", "", oak.Get()));
    EXPECT_EQ(log, "[AssetRecycleBin] Recycle Error! bundleItem is Null! trees/oak\n"
                   "[AssetRecycleBin] Recycle Error! obj is Null! trees/oak\n"
                   "[AssetRecycleBin] Recycle Error! bundleName or assetName is Null! trees/\n");

    EXPECT_TRUE(bin.Recycle("trees", "oak", oak.Get()));
    EXPECT_EQ(bin.TryRevert("trees", "oak"), oak);
    EXPECT_FALSE(bin.TryRevert("trees", "oak"));
    EXPECT_EQ(calls, "+trees-trees");
    EXPECT_TRUE(bin.Recycle("trees", "oak", oak.Get()) && bin.Recycle("trees", "elm", elm.Get()));
    // Oak is in the bin for the second time and gets 120 * 2 / 1.5 = 160 seconds; elm, there once,
    // gets 80.
    EXPECT_FLOAT_EQ(bin.CalcCacheTime(2), 120 * 2 / 1.5f);
    bin.rate = 10;
    // At rate 10 nine seconds count as 90: too many for elm, too few for oak, which still holds
    // the bundle. Seven more make 160, and the bundle goes with oak.
    Frames(9 * 20);
    EXPECT_FALSE(bin.TryRevert("trees", "elm")) << "80 of its seconds have gone by";
    EXPECT_EQ(calls, "+trees-trees+trees");
    Frames(7 * 20);
    EXPECT_EQ(calls, "+trees-trees+trees-trees");
    bin.cacheTime = 5;
    bin.Dispose();
    // One product checks both settings: 120 for a fresh bin, but 50 had the 5 and the 10 stayed.
    EXPECT_EQ(bin.cacheTime * bin.rate, 120) << "the next game finds it as new";
}

} // namespace
