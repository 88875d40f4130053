/*
 * Plays scene loads against a make-believe source and checks in which order callbacks and scene
 * events come. The fixture installs the source, lets the three scene events write to the log the
 * recorders use, and loads "A" before a test body starts. A test then asks for loads or unloads,
 * runs frames where work is put off until then, and compares the log or looks objects up. Source,
 * events and log are static, so the fixture takes its hooks back at the end.
 */
#include "SceneTest.h"

#include "engine/scene/Routine.h"
#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

// Scenes of two recorders each, one below the other; in "Pair" both are roots.
struct TestSource : SceneManager::Source {
    Ref<AsyncOperation> reading;

    std::string NameOf(int number) override { return number == 0 ? "scenes/Start.scene" : ""; }
    Read Open(const std::string& name) override {
        if (name == "Missing") return {};
        // The maker runs after Open has returned, so it keeps its own copy of the name; a
        // reference could point to a string already gone.
        return {name, [name] {
                    Recorder::log.push_back("make");
                    const Ref<SceneObject> root = New<SceneObject>(name + "1"), child = New<SceneObject>(name + "2");
                    root->AddComponent<Recorder>();
                    child->AddComponent<Recorder>();
                    if (name == "Pair") return Content{{root, child}, nullptr};
                    child->transform->SetParent(root->transform);
                    return Content{{root}, nullptr};
                }};
    }
    Ref<AsyncOperation> Prepare(const std::string&) override { return reading; }
};

struct SceneLoadTest : SceneTest {
    TestSource source;

    SceneLoadTest() {
        // The source has to stand before the first load. The frame carries that load out and
        // leaves its callbacks in the log, so tests empty the log before checking their own.
        SceneManager::SetSource(&source);
        SceneManager::sceneLoaded = [](Scene scene, LoadSceneMode mode) {
            Recorder::log.push_back("loaded:" + scene.GetName() + (mode == LoadSceneMode::Single ? "" : "+"));
        };
        SceneManager::sceneUnloaded = [](Scene) { Recorder::log.push_back("unloaded"); };
        SceneManager::activeSceneChanged = [](Scene, Scene now) { Recorder::log.push_back("active:" + now.GetName()); };
        SceneManager::LoadScene("A");
        Frame::Run();
    }
    ~SceneLoadTest() override {
        // Runs before SceneTest's destructor unloads what is left: by then the source, a member of
        // this fixture, is gone and must not be asked.
        SceneManager::SetSource(nullptr);
        SceneManager::sceneLoaded = nullptr;
        SceneManager::sceneUnloaded = nullptr;
        SceneManager::activeSceneChanged = nullptr;
    }
    static std::string Until(std::string_view end) {
        // Empties the whole log, not just the part returned. Without a match, find gives npos and
        // the full line comes back.
        std::string line = Recorder::Take();
        return line.substr(0, line.find(end));
    }
};

} // namespace

TEST_F(SceneLoadTest, AReplacingLoadEndsTheOldSceneBeforeAnythingNewExists) {
    EXPECT_EQ(Until(" A1.OnPhysicsStep"), "make A1.OnCreate A1.OnEnable A2.OnCreate A2.OnEnable active:A loaded:A A1.OnStart A2.OnStart");
    Recorder* kept = MakeRecorder("kept");
    SurviveSceneLoads(*kept);
    Recorder::Take();
    // Of two replacing loads in one frame the later wins: the log below has one "make", for B, and
    // no trace of X.
    SceneManager::LoadScene("X");
    SceneManager::LoadScene("B");
    EXPECT_EQ(Recorder::Take(), "") << "in the next frame";
    Frame::Run();
    EXPECT_EQ(Until(" kept.OnStart"), "A1.OnDisable A2.OnDisable A1.OnDestroy A2.OnDestroy unloaded make "
                                      "B1.OnCreate B1.OnEnable B2.OnCreate B2.OnEnable active:B loaded:B");
    EXPECT_TRUE(kept->IsActiveAndEnabled());
    EXPECT_EQ(kept->sceneObject->GetScene().GetName(), "Kept");
    EXPECT_EQ(Time::GetTimeSinceLevelLoad(), 0);

    // One has no content, the other no name. B may end only once there is something to take its
    // place.
    SceneManager::LoadScene("Missing");
    SceneManager::LoadScene(7);
    Frame::Run();
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "B") << "the old one stays when there is no new one";
    SceneManager::LoadScene(0);
    Frame::Run();
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "Start");
}

TEST_F(SceneLoadTest, ScenesStandBesideEachOther) {
    Recorder::Take();
    const Scene a = SceneManager::GetActiveScene();
    SceneManager::LoadScene("B", LoadSceneMode::Additive);
    // An additive load is done within the call, without a frame, and leaves the active scene
    // alone: there is no "active:B" here.
    EXPECT_EQ(Recorder::Take(), "make B1.OnCreate B1.OnEnable B2.OnCreate B2.OnEnable loaded:B+");
    const Scene b = SceneManager::GetSceneByName("b");
    EXPECT_EQ(SceneManager::GetActiveScene(), a);
    EXPECT_EQ(b.GetRootSceneObjects().size(), 1u);
    // New objects go to the active scene, so "new" belongs to b and has to go with it.
    EXPECT_TRUE(SceneManager::SetActiveScene(b));
    EXPECT_EQ(SceneObject::Make("new")->GetScene(), b);

    const Ref<AsyncOperation> unloading = SceneManager::UnloadSceneAsync(b);
    // b is on its way out and no longer counts, so a is already the last scene and the request
    // gives null.
    EXPECT_EQ(SceneManager::UnloadSceneAsync(a), nullptr) << "the last scene has to stay";
    Frame::Run();
    EXPECT_TRUE(unloading->isDone);
    EXPECT_FALSE(b.IsValid());
    EXPECT_EQ(SceneManager::GetActiveScene(), a);
    EXPECT_EQ(SceneObject::Find("new"), nullptr);
    EXPECT_NE(SceneObject::Find("A1/A2"), nullptr);
}

TEST_F(SceneLoadTest, AnAsynchronousLoadWaitsForItsContent) {
    source.reading = New<AsyncOperation>();
    const Ref<AsyncOperation> loading = SceneManager::LoadSceneAsync("B");
    Frame::Run();
    EXPECT_FALSE(loading->isDone);
    source.reading->isDone = true;
    Frame::Run();
    EXPECT_TRUE(loading->isDone);
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "B");
    source.reading = nullptr;
}

TEST_F(SceneLoadTest, ACancelledLoadEndsWithoutAScene) {
    source.reading = New<AsyncOperation>();
    const Ref<AsyncOperation> loading = SceneManager::LoadSceneAsync("B");
    // The reading is never finished here, yet the operation must be done, or whoever waits for it
    // would wait for ever.
    SceneManager::CancelLoads();
    Frame::Run();
    EXPECT_TRUE(loading->isDone);
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "A");
    source.reading = nullptr;
}

TEST_F(SceneLoadTest, WhatWasAskedForBeforeAReplacingLoadDoesNotComeAfterIt) {
    source.reading = New<AsyncOperation>();
    // B was asked for ahead of the replacing loads, so it is dropped, though its operation still
    // ends. D was asked for after C and comes beside it once the reading is done.
    const Ref<AsyncOperation> before = SceneManager::LoadSceneAsync("B", LoadSceneMode::Additive);
    SceneManager::LoadScene("Missing");
    Frame::Run();
    SceneManager::LoadScene("C");
    const Ref<AsyncOperation> after = SceneManager::LoadSceneAsync("D", LoadSceneMode::Additive);
    Frame::Run();
    source.reading->isDone = true;
    Frame::Run();
    EXPECT_TRUE(before->isDone && after->isDone);
    EXPECT_FALSE(SceneManager::GetSceneByName("B").IsValid());
    EXPECT_TRUE(SceneManager::GetSceneByName("C").IsValid() && SceneManager::GetSceneByName("D").IsValid());
    source.reading = nullptr;
}

// A pool that goes with its scene, but is asked for once more while the scene ends.
TEST_F(SceneLoadTest, WhatIsMadeInAnEndingSceneNeverWakesUnlessItSurvives) {
    Recorder::react = [](Recorder& recorder, const std::string& callback) {
        // The recorder made below reports its own callbacks through this function while it still
        // runs; the check keeps those from making more.
        if (callback != "OnDestroy" || recorder.GetName() != "A1") return;
        // "late" lands in the ending scene and gets no callback; "saved" is moved out of it and
        // wakes at once.
        MakeRecorder("late");
        SurviveSceneLoads(*MakeRecorder("saved"));
    };
    SceneManager::LoadScene("B");
    Recorder::Take();
    Frame::Run();
    EXPECT_EQ(Until(" A2.OnDestroy"), "A1.OnDisable A2.OnDisable A1.OnDestroy saved.OnCreate saved.OnEnable");
    EXPECT_EQ(SceneObject::Find("late"), nullptr);
    EXPECT_NE(SceneObject::Find("saved"), nullptr);
}

TEST_F(SceneLoadTest, AWakingSceneMayLoadTheNextOne) {
    Recorder::react = [](Recorder& recorder, const std::string& callback) {
        // Asked for in the middle of loading B, this waits for the next frame: B is active after
        // the first run, C after the second.
        if (callback == "OnCreate" && recorder.GetName() == "B1") SceneManager::LoadScene("C");
    };
    SceneManager::LoadScene("B");
    Frame::Run();
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "B");
    Frame::Run();
    EXPECT_EQ(SceneManager::GetActiveScene().GetName(), "C");
}

TEST_F(SceneLoadTest, AWakingRootMayDestroyTheNextOne) {
    Recorder::react = [](Recorder& recorder, const std::string& callback) {
        // Pair2 goes before it woke, so it logs nothing, not even OnDestroy, and the load has to
        // go on without it.
        if (callback == "OnCreate" && recorder.GetName() == "Pair1")
            DestroyNow(recorder.sceneObject->GetScene().GetRootSceneObjects()[1].Get());
    };
    Recorder::Take();
    SceneManager::LoadScene("Pair", LoadSceneMode::Additive);
    EXPECT_EQ(Recorder::Take(), "make Pair1.OnCreate Pair1.OnEnable loaded:Pair+");
}

TEST_F(SceneLoadTest, AWakingRootFindsTheNextOne) {
    bool isFound = false;
    Recorder::react = [&](Recorder& recorder, const std::string& callback) {
        // Both roots must be in the scene before the first one wakes, or this look-up would find
        // nothing.
        if (callback == "OnCreate" && recorder.GetName() == "Pair1") isFound = SceneObject::Find("Pair2");
    };
    SceneManager::LoadScene("Pair", LoadSceneMode::Additive);
    EXPECT_TRUE(isFound);
}

// Whoever hears that the active scene is gone may ask for the active one, or make something.
TEST_F(SceneLoadTest, WhenTheActiveSceneGoesAnotherTakesItsPlace) {
    SceneManager::LoadScene("B", LoadSceneMode::Additive);
    // Takes the place of the fixture's hook. B must be active by the time this is called, although
    // the active event comes after it.
    SceneManager::sceneUnloaded = [](Scene) { Recorder::log.push_back("unloaded, now " + SceneManager::GetActiveScene().GetName()); };
    Recorder::Take();
    SceneManager::UnloadSceneAsync(SceneManager::GetActiveScene());
    Frame::Run();
    const std::string line = Recorder::Take();
    EXPECT_EQ(line.substr(line.find("A1.OnDestroy")), "A1.OnDestroy A2.OnDestroy unloaded, now B active:B");
}

// Two close at once, and one of them closes the last one, too. What is made then must not survive all loads to come.
TEST_F(SceneLoadTest, AnEmptySceneTakesThePlaceOfTheLastOne) {
    SurviveSceneLoads(*MakeRecorder("kept"));
    SceneManager::LoadScene("B", LoadSceneMode::Additive);
    SceneManager::LoadScene("C", LoadSceneMode::Additive);
    Recorder::react = [](Recorder& recorder, const std::string& callback) {
        if (callback == "OnDestroy" && recorder.GetName() == "A1") SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName("C"));
    };
    std::string now;
    for (const char* name : {"A", "B"}) SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName(name));
    for (int frame = 0; frame < 2; ++frame) {
        Frame::Run();
        now += SceneManager::GetActiveScene().GetName() + "|";
    }
    // The first frame ends A and B and leaves "C|"; the second ends C, and the empty scene with
    // its empty name adds a bare "|".
    EXPECT_EQ(now, "C||");
    EXPECT_EQ(SceneObject::Find("C1"), nullptr);
    EXPECT_TRUE(MakeRecorder("new")->IsAwake());
    SceneManager::LoadScene("D");
    Frame::Run();
    EXPECT_EQ(SceneObject::Find("new"), nullptr);
    EXPECT_NE(SceneObject::Find("kept"), nullptr);
}

// Look-ups skip it, so whoever is destroyed in the same frame can't tell it.
TEST_F(SceneLoadTest, WhatWaitsForItsEndIsGoneBeforeALoadFreesWhatItKnew) {
    Recorder* kept = MakeRecorder("kept");
    SurviveSceneLoads(*kept);
    // Destroy puts the end off to the frame in which the load is due, too. kept then ends after
    // the old scene but before "make".
    Destroy(kept);
    SceneManager::LoadScene("B");
    Recorder::Take();
    Frame::Run();
    EXPECT_EQ(Until(" make"), "A1.OnDisable A2.OnDisable A1.OnDestroy A2.OnDestroy unloaded kept.OnDisable kept.OnDestroy");
}

TEST_F(SceneLoadTest, QuittingEndsEverythingWhatSurvivesLoadsLast) {
    SurviveSceneLoads(*MakeRecorder("kept"));
    Recorder::Take();
    Callbacks::ApplicationQuit();
    // Logs "unloaded" twice, for A and for the scene that holds kept. SceneTest's destructor calls
    // it again, so it has to bear having nothing left.
    SceneManager::UnloadAll();
    EXPECT_EQ(Recorder::Take(), "A1.OnApplicationQuit A2.OnApplicationQuit kept.OnApplicationQuit A1.OnDisable A2.OnDisable A1.OnDestroy "
                                "A2.OnDestroy unloaded kept.OnDisable kept.OnDestroy unloaded");
}
