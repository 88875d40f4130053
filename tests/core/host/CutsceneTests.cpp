/*
 * Plays two kinds of cut-scene with a hero taken from the village, one through CGController and
 * one through PlayableDirectorRebind, and checks that he, the HUD, the fog and the cameras come
 * back as they were. The Lua function begin() clones an inactive stage, puts the hero into its
 * timeline and plays it; finish() undoes this, called by the cut-scene or by the test. Look() puts
 * the state into one line to compare. A second test cuts the show short by restart, scene change
 * or end of the game.
 */
#include "core/host/GameTest.h"
#include "engine/animation/timeline/PlayableDirector.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

// A village where a hero in a coat rests, and two cut-scenes that its script plays with him.
struct CutsceneGameTest : GameTest {
    CutsceneGameTest() {
        Write("project.json", R"({ "version": "1.0", "roots": [")" + std::filesystem::absolute("content").string() + R"(", "assets"],
            "settings": { "screen": [64, 64] }, "scenes": ["Start.scene", "Village.scene", "Next.scene"] })");
        Write("assets/Start.scene",
              R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }],
            "children": [{ "name": "Eye", "tag": "MainCamera", "components": [{ "Camera": {} }] }] }] })");
        Write("assets/folder.import", R"({ "bundle": "resources" })");
        Write("assets/Next.scene", R"({ "objects": [{ "name": "Next" }] })");
        // Both clips move only Hips, so its height tells which one is in force: the bow goes from
        // y 0 to 10 in a second and is at 5 halfway, while the rest clip stays at 1.
        Write("assets/bow.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 0, 0, 0, 10, 0] } } })");
        Write("assets/rest.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 1, 0, 0, 1, 0] } } })");
        Write("assets/rest.controller",
              R"({ "AnimatorController": { "layers": [{ "name": "Base", "states": [{ "name": "rest", "clip": "./rest.asset" }] }] } })");
        // The track's own position, (5, 0, 0), is where the hero stands during the show instead of
        // his (1, 2, 3).
        Write("assets/show.timeline", R"({ "TimelineAsset": { "rootTracks": [
            { "AnimationTrack": { "name": "MainRoleActTrack", "position": [5, 0, 0], "clips": [{ "clip": "./bow.asset" }] } }] } })");
        const std::string player = R"({ "PlayableDirector": { "playableAsset": "./show.timeline", "playOnAwake": false, "bindings": [
            { "track": "MainRoleActTrack", "animator": "@Village/Stage/NAME/Actor" }] } })";
        // Builds one stage as JSON. A copy of player gets the stage's name in place of the four
        // letters NAME, so that the binding leads to this stage's own Actor. The stages stay
        // inactive and the script activates only clones, so their cameras and red fog have no
        // effect until a show begins.
        const auto stage = [&](const std::string& name, const std::string& component) {
            std::string own = player;
            own.replace(own.find("NAME"), 4, name);
            return R"({ "name": ")" + name + R"(", "active": false, "components": [)" + own + ", " + component + R"(], "children": [
                { "name": "Actor", "components": [{ "Animator": {} }], "children": [{ "name": "Hips" }] },
                { "name": "Eye", "components": [{ "Camera": { "depth": 5 } }, { "CGCameraFog": { "color": [1, 0, 0, 1] } }] }] })";
        };
        // The coat is the one skinned mesh here, and Look() finds the hero by it. The village's
        // fog is blue, that of a stage's camera red.
        Write("assets/Village.scene",
              R"({ "settings": { "fog": true, "fogColor": [0, 0, 1, 1] }, "objects": [{ "name": "Village", "children": [
            { "name": "Hero", "components": [{ "Transform": { "localPosition": [1, 2, 3] } }, { "Animator": { "runtimeAnimatorController": "./rest.controller" } }],
                "children": [{ "name": "Hips" }, { "name": "Coat", "components": [{ "SkinnedMeshRenderer": {} }] }] },
            { "name": "Hud" },
            { "name": "Stage", "children": [)" +
                  stage("CG", R"({ "CGController": { "Camera": "@Village/Stage/CG/Eye" } })") + ", " +
                  stage("Rebind", R"({ "PlayableDirectorRebind": {} })") + "] }] }] }");
        // show and scene are globals so that later scripts can reach them. "begins" is noted only
        // if the actor was accepted. finish() gets a value from a callback, or nil when the test
        // calls it. It stops early if the HUD is gone, as a callback may come while the village is
        // torn down. Otherwise it puts the hero back below Village before it sets his old local
        // position, which counts from that parent.
        WriteStartUp(R"(
            function GameUpdate() end
            function GameLateUpdate() end
            local hud, hero, mark

            function finish(how)
                if how ~= nil then note(how) end
                if IsNil(hud) then return end -- the village has gone
                hud:SetActive(true)
                hero.transform:SetParent(Engine.SceneObject.Find("Village").transform, false)
                hero.transform.localPosition = mark
                Engine.Object.Destroy(show)
            end

            function begin(kind)
                hud, hero = Engine.SceneObject.Find("Village/Hud"), Engine.SceneObject.Find("Village/Hero")
                mark = hero.transform.localPosition
                hud:SetActive(false)
                show = Engine.Object.Instantiate(Engine.SceneObject.Find("Village/Stage").transform:Find(kind).sceneObject)
                show:SetActive(true)
                if kind == "CG" then
                    scene = show:GetComponent(typeof(CGController))
                    scene:SetPlayEndCallback(finish)
                    note(scene:AddActor(hero, "MainRoleActTrack") and "begins")
                    scene:Play()
                else
                    scene = show:GetComponent(typeof(Game.Scripts.CG.PlayableDirectorRebind))
                    note(scene:BindActor(hero.transform, hero:GetComponent(typeof(Engine.Animator)), "MainRoleActTrack") and "begins")
                    scene:Play(function(isAtEnd) finish(isAtEnd and 1 or 0) end)
                end
            end)");
    }

    // The hero's place and pose, his coat, cameras, fog, HUD.
    static std::string Look() {
        std::string look;
        // Found by his coat and not by a path, as a show may have moved him below another parent.
        const auto* hero = FindObjectOfType<SkinnedMeshRenderer>()->transform->GetParent();
        const auto add = [&](const Vector3& point) {
            // Rounding hides small differences in time: a height from 4.5 to just below 5.5 reads
            // as 5.
            for (const float value : {point.x, point.y, point.z}) look += std::to_string(std::lround(value)) + " ";
        };
        add(hero->GetPosition());
        add(hero->Find("Hips")->GetLocalPosition());
        look += hero->Find("Coat")->sceneObject->IsActiveInHierarchy() ? "coat " : "bare ";
        // Only active cameras are found, so the stages in the scene add none: 1 at rest, 2 during
        // a show.
        look += std::to_string(FindObjectsOfType<Camera>().size()) + " cameras, ";
        look += RenderSettings::Active().fogColor == Color(0, 0, 1, 1) ? "blue" : "red";
        // Find() does not see an inactive HUD, so the word is missing while a show hides it.
        return look + (SceneObject::Find("Village/Hud") ? ", HUD" : "");
    }
    // The hero at (1, 2, 3), Hips at (0, 1, 0) from the rest clip, and the one camera of
    // Start.scene.
    static constexpr const char* atRest = "1 2 3 0 1 0 coat 1 cameras, blue, HUD";

    void Begin(const std::string& kind) {
        Run("begin '" + kind + "'");
        // Six frames bring the one-second bow about halfway, so Hips reads 5 below.
        Frames(6);
        EXPECT_EQ(Notes(), "begins");
        EXPECT_EQ(Look(), "5 0 0 0 5 0 coat 2 cameras, red");
    }
};

TEST_F(CutsceneGameTest, TheGameGoesOnAsBefore) {
    Start();
    SceneManager::LoadScene("Village");
    Frames(3);
    ASSERT_EQ(Look(), atRest);
    size_t objects = 0;
    // Each row gives the kind, the script that ends it and the note that finish() leaves. With an
    // empty script the show runs out by itself. CG hands over 0 both then and on Skip(), while
    // Rebind tells 1 for its end and 0 when stopped or destroyed. After Stop() or DestroyNow() CG
    // does not call back, so those scripts call finish() themselves and nothing is noted.
    for (const auto& [kind, end, told] : std::initializer_list<std::array<const char*, 3>>{
             {"CG", "", "0"},
             {"CG", "scene:Skip()", "0"},
             {"CG", "scene:Pause() scene:Skip()", "0"},
             {"CG", "scene:Stop() finish()", ""},
             {"CG", "Engine.Object.DestroyNow(show) finish()", ""},
             {"Rebind", "", "1"},
             {"Rebind", "scene:Stop()", "0"},
             {"Rebind", "Engine.Object.DestroyNow(show)", "0"},
         }) {
        SCOPED_TRACE(std::string(kind) + " " + end);
        Begin(kind);
        Run(end);
        Frames(10);
        EXPECT_EQ(Notes(), told);
        EXPECT_EQ(Look(), atRest);
        // The script's globals could keep objects of the clone alive, so they are dropped and
        // collected before the count.
        Run("show, scene = nil collectgarbage()");
        Frames(1);
        // The first round only sets the number; each later one may not exceed the round before,
        // whatever its kind.
        EXPECT_TRUE(objects == 0 || Objects::Count() <= objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(CutsceneGameTest, RestartsAndOtherScenesLeaveNothingOfIt) {
    Start();
    for (const char* kind : {"CG", "Rebind"})
        for (const char* end : {"GameRoot.Instance:Restart()", "Engine.SceneManagement.SceneManager.LoadScene('Next')"}) {
            SCOPED_TRACE(std::string(kind) + " " + end);
            SceneManager::LoadScene("Village");
            Frames(3);
            Begin(kind);
            const WeakRef<SceneObject> village = SceneObject::Find("Village");
            // The hero may hang below the clone by now and not below Village, so his coat is
            // watched separately.
            const WeakRef<SkinnedMeshRenderer> coat = FindObjectOfType<SkinnedMeshRenderer>();
            Run(end);
            Frames(20);
            EXPECT_FALSE(village);
            EXPECT_FALSE(coat);
            // True asks for inactive ones as well, so the two stages must be gone too, not just
            // the clone.
            EXPECT_EQ(FindObjectsOfType<Playables::PlayableDirector>(true).size(), 0u);
            EXPECT_EQ(Errors(), std::vector<std::string>());
            // Throws away what finish() may have noted, as the next Begin() expects "begins"
            // alone.
            Notes();
        }
    SceneManager::LoadScene("Village");
    Frames(3);
    Begin("Rebind");
    End();
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

} // namespace
