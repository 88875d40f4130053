/*
 * Builds a small game on disk whose village has an animator, a timeline, a film, particles, a
 * falling body and a camera shake running together, then takes it away in mid motion. Begin()
 * loads the village and starts the moving things by script; ExpectMotion() proves that they run,
 * and ExpectNothing() that no village, camera offset, note or error remains. One test ends the
 * village from outside, by restart, scene change or end of the game. The other has objects destroy
 * themselves within their own callbacks, whose names reach the test through Notes().
 */
#include "core/host/GameTest.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/animation/timeline/PlayableDirector.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Receivers.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"
#include "engine/video/EncodedVideo.h"
#include "engine/video/VideoPlayer.h"

using namespace Engine;

namespace {

// Where the camera stands while it draws this.
struct DrawnFrom : CameraBehaviour {
    ENGINE_TYPE(DrawnFrom, CameraBehaviour)

public:
    // Static, so the tests read the last drawn place without looking for the component; it keeps
    // its value when nothing is drawn.
    static inline Vector3 place;

private:
    // The position is taken while the camera draws, so an offset that is there just for the
    // drawing shows up even if the transform is back in place when a test looks.
    void OnWillDraw(Camera& camera) override { place = camera.transform->GetPosition(); }
};
ENGINE_DESCRIBE(DrawnFrom) {}

// Tells when it is touched, and may end then or when it is seen.
struct Mortal : CameraBehaviour, TriggerReceiver {
    ENGINE_TYPE(Mortal, CameraBehaviour)

public:
    // Shared by the barrel and the smoke. Begin() holds it false while the scene loads and sets it
    // only afterwards.
    static inline bool isEnd;

private:
    // The name is logged first, because DestroyNow() takes this component away with its object, so
    // no member may be touched after that line. Notes() gives the name back without the "> ".
    void End() {
        Debug::Log("> " + GetName());
        if (isEnd) DestroyNow(sceneObject);
    }
    void OnTriggerEnter(Collider&) override { End(); }
    // This comes with the drawing and so again and again, unlike the trigger. It stays silent
    // while isEnd is false, or Smoke would spoil the exact "Goose Film" that ExpectMotion() asks
    // for.
    void OnWillDraw(Camera&) override {
        if (isEnd) End();
    }
};
ENGINE_DESCRIBE(Mortal) {}

// A village in which everything moves at once, by a script.
struct BusySceneTest : GameTest {
    BusySceneTest() {
        Client::GameLayers::Name();
        const std::string content = std::filesystem::absolute("content");
        Write("project.json",
              R"({ "version": "1.0", "roots": [")" + content + R"(", "assets", "village"], "settings": { "screen": [64, 64] },
            "scenes": ["Start.scene", "Village.scene", "Next.scene"] })");
        Write("village/folder.import", R"({ "bundle": "resources" })");
        // The recursive copy makes only the last directory of its target, so the parent of
        // "actors/monster" has to be there. "village" itself came with the file written above.
        std::filesystem::create_directory(folder / "village/actors");
        for (const char* part : {"actors/monster", "audio", "effects"})
            std::filesystem::copy(std::filesystem::path("sample/assets") / part, folder / "village" / part,
                                  std::filesystem::copy_options::recursive);
        // Each frame has its own number as its red value; with 50 frames, 0 to 49, that fits into
        // eight bits.
        Write("village/film.ogv", EncodedVideo{.frameCount = 50,
                                               .paint =
                                                   [](int frame, int, int) {
                                                       return Color32{static_cast<uint8_t>(frame), 0, 0, 255};
                                                   }}
                                      .Encode());
        // The eye rests at (0, 1, -6) below GameRoot, which outlives the change to Next.scene, so
        // ExpectNothing() can find it there and compare. Fly, two units ahead of the eye, gives
        // the camera something to draw, and that drives DrawnFrom.
        Write("assets/Start.scene",
              R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }],
            "children": [{ "name": "Eye", "tag": "MainCamera", "components": [
                { "Transform": { "localPosition": [0, 1, -6] } }, { "Camera": {} }],
                "children": [{ "name": "Fly", "components": [{ "Transform": { "localPosition": [0, 0, 2] } },
                    { "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {} }, { "DrawnFrom": {} }] }] }] }] })");
        Write("assets/Next.scene", R"({ "objects": [{ "name": "Next" }] })");
        // The goose begins in "stand", the first state. Only "walk" has a listener, so
        // onStateEnter tells of the cross-fade and not of the start.
        Write("village/walk.controller", R"({ "AnimatorController": { "parameters": [{ "name": "speed", "value": 1 }], "layers": [{
            "name": "Base", "states": [{ "name": "stand", "clip": "actors/monster/goose.glb#stand" },
                { "name": "walk", "clip": "actors/monster/goose.glb#walk", "behaviours": [{ "AnimatorStateListener": {} }] }] }] } })");
        // The signal at 0.2 goes to the SignalReceiver beside the director in Village.scene, which
        // sets the inactive Lamp active.
        Write("village/show.timeline", R"({ "TimelineAsset": { "rootTracks": [
            { "AnimationTrack": { "name": "Gander", "clips": [{ "clip": "actors/monster/goose.glb#flap", "duration": 1 }] } },
            { "SignalTrack": { "markers": [{ "time": 0.2, "signal": "light" }] } }] } })");
        // All of it hangs below one root, so a weak reference to Village speaks for the scene. The
        // ground is 1 high about y -0.5, so its top is at 0, where the thin Grass trigger lies;
        // the barrel falls towards it from y 4 and touches it some frames after Begin(). Director
        // and film have playOnAwake false, so play() can hook its callbacks before it starts them.
        Write("village/Village.scene", R"({ "settings": { "navMesh": { "bake": "NavMesh" } }, "objects": [{ "name": "Village", "children": [
            { "name": "Ground", "layer": "Walkable", "components": [
                { "Transform": { "localPosition": [0, -0.5, 0] } }, { "BoxCollider": { "size": [40, 1, 40] } }] },
            { "prefab": "actors/monster/goose.prefab", "name": "Goose", "components": [
                { "Animator": { "runtimeAnimatorController": "./walk.controller" } }] },
            { "prefab": "actors/monster/greygoose.prefab", "name": "Gander" },
            { "name": "Lamp", "active": false },
            { "name": "Show", "components": [
                { "PlayableDirector": { "playableAsset": "./show.timeline", "playOnAwake": false,
                    "bindings": [{ "track": "Gander", "animator": "@Village/Gander" }] } },
                { "SignalReceiver": { "reactions": [
                    { "signal": "light", "reaction": [{ "target": "@Village/Lamp", "method": "SetActive", "mode": 2, "argument": true }] }] } }] },
            { "name": "Barrel", "components": [
                { "Transform": { "localPosition": [3, 4, 0] } }, { "BoxCollider": {} }, { "Rigidbody": {} }, { "Mortal": {} },
                { "NavMeshObstacle": { "carving": true, "size": [1, 30, 1] } }] },
            { "name": "Grass", "components": [{ "BoxCollider": { "size": [40, 0.2, 40], "isTrigger": true } }] },
            { "prefab": "effects/smoke.prefab", "name": "Smoke", "components": [{ "Mortal": {} }] },
            { "name": "Film", "components": [{ "VideoPlayer": { "clip": "film.ogv", "playOnAwake": false } }] },
            { "name": "Quake", "components": [{ "CameraShake": { "numberOfShakes": 2, "speed": 12, "distance": 0.5, "decay": 0 } }] }] }] })");
        // own() looks its object up at once and keeps it, so a callback can note the name and then
        // destroy that object while its component is still calling. play() returns the "speed" it
        // set, 0.5 instead of the controller's 1. look() puts a wall 4 wide about x -5, so from -7
        // to -3, across the way from z -5 to 5. It asks again right after DestroyNow(), so carving
        // and its undoing both have to count without a frame between.
        WriteStartUp(R"(
            function GameUpdate() end
            function GameLateUpdate() end
            local function find(name) return Engine.SceneObject.Find("Village/" .. name) end

            -- What each of them calls tells of it, and may end it.
            function play(isEnd)
                local function own(name)
                    local object = find(name)
                    return function() note(name) if isEnd then Engine.Object.DestroyNow(object) end end
                end
                local goose = find("Goose"):GetComponent(typeof(Engine.Animator))
                goose:SetFloat("speed", 0.5)
                goose:GetStateListener().onStateEnter = own "Goose"
                goose:CrossFadeInFixedTime("walk", 2)
                local show = find("Show"):GetComponent(typeof(Engine.Playables.PlayableDirector))
                show.stopped = show.stopped + own "Show"
                show:Play()
                local film = find("Film"):GetComponent(typeof(Engine.Video.VideoPlayer))
                film.started = film.started + Engine.Video.VideoPlayer.EventHandler(own "Film")
                film:Play()
                CameraShake.Shake(own "Quake")
                return goose:GetFloat("speed")
            end

            -- Whether a ray and a way meet something: below, above, at a wall that is set, and where it stood.
            function look()
                local NavMesh, up = Engine.AI.NavMesh, Vector3.up
                local from, to = Vector3.New(-5, -10, -5), Vector3.New(-5, -10, 5)
                local found = {Engine.Physics.Raycast(up, -up, 5) , Engine.Physics.Raycast(up * 9, up, 5)}
                local object = Engine.SceneObject.New("Wall")
                object.transform.position = Vector3.New(-5, -10, 0)
                local wall = object:AddComponent(typeof(Engine.AI.NavMeshObstacle))
                wall.size, wall.carving = Vector3.New(4, 1, 1), true
                found[3] = NavMesh.Raycast(from, to, nil, -1)
                Engine.Object.DestroyNow(object)
                found[4] = NavMesh.Raycast(from, to, nil, -1)
                for i, value in ipairs(found) do found[i] = tostring(value) end
                return table.concat(found, " ")
            end)");
    }

    // Neither pointer is checked: object and component must exist, so use this only while the
    // village is up.
    template <class T> static T& Part(const std::string& name) { return *SceneObject::Find("Village/" + name)->GetComponent<T>(); }

    // Loads the scene, and begins all that moves in it.
    void Begin(bool isEnd) {
        // A true left by an earlier run would let the smoke end at its first drawing, while the
        // scene still loads.
        Mortal::isEnd = false;
        SceneManager::LoadScene("Village");
        Frames(2);
        Mortal::isEnd = isEnd;
        // The results join into one line: the speed, then a ray down onto the ground, a ray up
        // into the air, the way with the wall and the way without it.
        Run(isEnd ? "note(play(true))" : "note(play(false), look())");
        // Notes() also empties what it returns, so later checks see only what came after this. No
        // callback has spoken yet; they come with the frames that follow.
        EXPECT_EQ(Notes(), isEnd ? "0.5" : "0.5 true false true false");
    }
    // Meant for a few frames after Begin(false): late enough for the signal and the start of the
    // fall, too early for the end of the fade, the timeline or the shake.
    void ExpectMotion() {
        // The cross-fade takes 2 seconds, and until it is over the current state is the old one.
        EXPECT_TRUE(Part<Animator>("Goose").GetCurrentAnimatorStateInfo(0).IsName("stand")) << "it still fades";
        EXPECT_EQ(Part<Playables::PlayableDirector>("Show").GetState(), Playables::PlayState::Playing);
        // Find() passes over inactive objects, so finding the lamp means that the signal has
        // arrived.
        EXPECT_TRUE(SceneObject::Find("Village/Lamp")) << "lit by the timeline";
        EXPECT_LT(Part<Transform>("Barrel").GetPosition().y, 3.9f);
        EXPECT_GT(Part<ParticleSystem>("Smoke").GetParticleCount(), 0u);
        EXPECT_GT(Part<Video::VideoPlayer>("Film").GetTime(), 0);
        EXPECT_NE(DrawnFrom::place, Vector3(0, 1, -6)) << "it shakes";
        // Show and Quake are missing because neither has ended yet, and Barrel because it is still
        // falling.
        EXPECT_EQ(Notes(), "Goose Film");
    }
    // Of the village, with the camera where it belongs.
    void ExpectNothing(const WeakRef<SceneObject>& village) {
        EXPECT_FALSE(village);
        // Checked twice: where the camera stood at its last drawing, and where its transform
        // stands now.
        EXPECT_EQ(DrawnFrom::place, Vector3(0, 1, -6));
        EXPECT_EQ(SceneObject::Find("GameRoot/Eye")->transform->GetPosition(), Vector3(0, 1, -6));
        // Callbacks still waiting, such as those of Show and Quake after Begin(false), must not
        // fire while the village goes.
        EXPECT_EQ(Notes(), "");
        EXPECT_EQ(Errors(), std::vector<std::string>());
    }
};

TEST_F(BusySceneTest, EndsInMidMotionAndLeavesNothing) {
    Start();
    Frames(2);
    size_t objects = 0;
    for (const char* finish : {"GameRoot.Instance:Restart()", "Engine.SceneManagement.SceneManager.LoadScene('Next')",
                               "GameRoot.Instance:Restart()", "GameRoot.Instance:Restart()"}) {
        SCOPED_TRACE(finish);
        Begin(false);
        Frames(4);
        ExpectMotion();
        const WeakRef<SceneObject> village = SceneObject::Find("Village");
        Run(finish);
        Frames(20);
        ExpectNothing(village);
        // Next.scene holds other objects than a restarted game, so only restarts are counted. The
        // first gives the number, and each later one must match the restart before it.
        if (std::string_view(finish) != "GameRoot.Instance:Restart()") continue;
        EXPECT_TRUE(objects == 0 || Objects::Count() == objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
    }
    // The last village is still moving when End() closes the game itself.
    Begin(false);
    Frames(4);
    ExpectMotion();
    End();
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(BusySceneTest, EverybodyMayEndItself) {
    Start();
    Frames(2);
    Begin(true);
    // Gander is left out: nothing destroys it, although Show, whose timeline moves it, goes.
    const std::vector<std::string> names = {"Goose", "Film", "Barrel", "Smoke", "Show", "Quake"};
    Frames(20);
    // Blanks at both ends let the first and last names be found as whole words too. The order is
    // left open.
    std::string notes = " " + Notes() + " ";
    for (const std::string& name : names) {
        EXPECT_NE(notes.find(" " + name + " "), notes.npos) << name << " among" << notes;
        EXPECT_FALSE(SceneObject::Find("Village/" + name)) << name;
    }
    EXPECT_TRUE(SceneObject::Find("Village/Gander"));
    const WeakRef<SceneObject> village = SceneObject::Find("Village");
    // The notes were read above, so ExpectNothing() sees only what this change of scene brings.
    SceneManager::LoadScene("Next");
    Frames(2);
    ExpectNothing(village);
}

} // namespace
