/*
 * Drives a skeleton graphic through engine frames and checks its pose, the calls its listeners get
 * and the errors it gives. The fixture builds a small asset in memory; a hero made from it is
 * stepped at a fixed frame rate, so that a count of frames stands for an exact time, with the
 * first frame showing time 0. Tests then read the built mesh or a shared log that listeners write
 * to. Tests that rename bones or add keys repeat the asset's look-up step before they make a hero.
 * The last test goes from painted files through the builder and a bundle to a compared picture.
 */
#include "builder/Build.h"
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Texture2D.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/ui/graphics/Mask.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/UiTest.h"

namespace Engine {

using Skeleton::AnimationData;
using Skeleton::SkeletonDataAsset;
using Skeleton::TrackEntry;
using Skeleton::Engine::SkeletonGraphic;

// Forms a ring with an entry: it holds the entry, and the entry's End event holds it through the
// bound method. Hear does nothing, as the test asks who keeps whom alive.
struct Watcher : Sys::Object {
    ENGINE_TYPE(Watcher, Sys::Object)

public:
    Ref<TrackEntry> entry;
    void Hear(TrackEntry*) {}
};
ENGINE_DESCRIBE(Watcher) {}

struct SkeletonTest : UiTest {
    // Static because the listeners are lambdas without captures. It outlives a single test, so the
    // constructor clears it.
    static inline std::string log;
    const Ref<SkeletonDataAsset> data = New<SkeletonDataAsset>();
    Canvas& canvas = MakeCanvas();

    // An arm with a hand; "wave" lifts it by 90 degrees in a second and calls on its way.
    SkeletonTest() {
        log.clear();
        Time::captureFramerate = 10;
        data->name = "hero";
        // The arm turns about a point 10 from the pivot, with the hand 20 further out. At an angle
        // a the hand is therefore at (10 + 20 cos a, 20 sin a), which the tests compare with.
        data->bones = {{.name = "arm", .x = 10}, {.name = "hand", .parent = "arm", .x = 20}};
        data->slots = {{.name = "arm", .bone = "arm", .attachment = "arm"}, {.name = "hand", .bone = "hand", .attachment = "hand"}};
        data->attachments = {{.name = "arm", .sprite = MakeSprite(), .width = 20, .height = 4},
                             {.name = "hand", .sprite = MakeSprite(), .width = 8, .height = 8}};
        AnimationData wave{.name = "wave", .duration = 1, .bones = {{.bone = "arm"}}, .events = {{0, "up"}, {0.5f, "half"}}};
        wave.bones[0].rotation = AnimationCurve::Linear(0, 0, 1, 90);
        AnimationData fall{.name = "fall", .duration = 0.5f, .bones = {{.bone = "arm"}}};
        // With a single key the angle is -90 throughout, so a blend depends on its weight and the
        // other animation alone.
        fall.bones[0].rotation.keys = {{0, -90}};
        data->animations = {wave, fall};
        LookUp();
    }
    // Calls the type's hook for restored objects by hand, since this asset was filled in code. The
    // hook throws std::runtime_error when names or times do not fit together, so changed data has
    // to pass through it again.
    void LookUp() { SkeletonDataAsset::StaticType().afterRestore(*data); }

    SkeletonGraphic& MakeHero(const std::string& animation = "") {
        RectTransform& rectangle = MakeRect(canvas, {0, 0, 64, 64}, "Hero");
        // The object is inactive while the fields are set, so the component does not start before
        // its asset and animation are there.
        rectangle.sceneObject->SetActive(false);
        auto& hero = *rectangle.sceneObject->AddComponent<SkeletonGraphic>();
        hero.skeletonDataAsset = data;
        hero.startingAnimation = animation;
        hero.startingLoop = true;
        rectangle.sceneObject->SetActive(true);
        return hero;
    }
    // Where the middle of the hand is, seen from the pivot.
    static Vector2 HandOf(SkeletonGraphic& hero) {
        UI::MeshBuilder mesh;
        hero.FillMesh(mesh);
        // A quad has four corners and quads follow the drawing order, so corners 4 to 7 are the
        // hand's, and 4 and 6 lie across from each other. This holds only while the arm is drawn,
        // and drawn first.
        const Vector3 middle = (mesh.Get(4).position + mesh.Get(6).position) / 2;
        return {middle.x, middle.y};
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // Notes what is heard under a name.
    template <char Name> static void Listen(Skeleton::TrackEvents& events) {
        // The name is a template argument because the lambdas capture nothing. Entries and states
        // share these events, so one method serves both.
        events.Start += [](TrackEntry*) { log += std::string{Name} + ".start "; };
        events.End += [](TrackEntry*) { log += std::string{Name} + ".end "; };
        events.Dispose += [](TrackEntry*) { log += std::string{Name} + ".dispose "; };
        events.Complete += [](TrackEntry*) { log += std::string{Name} + ".complete "; };
        events.Event += [](TrackEntry*, Skeleton::Event* event) { log += std::string{Name} + "." + event->name + " "; };
    }
    static std::string Take() { return std::exchange(log, {}); }
};

TEST_F(SkeletonTest, BonesFollowAnimationsAndPassIntoTheNext) {
    SkeletonGraphic& hero = MakeHero("wave");
    const auto expectAngle = [&](float degrees) {
        const float angle = degrees * Maths::degreesToRadians;
        EXPECT_LT(Maths::Distance(HandOf(hero), {10 + 20 * std::cos(angle), 20 * std::sin(angle)}), 1e-3f) << degrees;
    };
    Frame::Run();
    expectAngle(0);
    Frames(5);
    expectAngle(45);
    // Replacing an animation starts a blend during which the old one runs on. In the next frame
    // the new one still has weight 0, so the old angle at 0.6 s shows.
    hero.GetAnimationState()->SetAnimation(0, "fall", false);
    Frame::Run();
    expectAngle(54); // nothing of the new one yet
    Frame::Run();
    // The old one is now at 0.7 s, or 63 degrees, and the new one at -90 weighs half, which gives
    // -13.5. Two more frames finish the blend.
    expectAngle((63 - 90) / 2.0f);
    Frames(2);
    expectAngle(-90);
    // Blending to nothing leads back to the pose in the asset, an angle of 0. A blend of 0.1 s
    // takes two frames, as the first has weight 0.
    hero.GetAnimationState()->SetEmptyAnimation(0, 0.1f);
    Frames(2);
    expectAngle(0);
    EXPECT_THROW(hero.GetAnimationState()->SetAnimation(0, "fly", true), std::invalid_argument);
}

TEST_F(SkeletonTest, AnEndlessTimeScaleStopsNothing) {
    SkeletonGraphic& hero = MakeHero("wave");
    Skeleton::AnimationState& state = *hero.GetAnimationState();
    // The upper track decides the arm's angle, so the hand moves on only if this entry's own time
    // does.
    const Ref<TrackEntry> other = state.SetAnimation(1, "wave", true);
    Frames(3);
    for (float* scale : {&state.TimeScale, &other->TimeScale}) {
        for (const float odd : {std::numeric_limits<float>::infinity(), std::numeric_limits<float>::quiet_NaN()}) {
            *scale = odd; // a script's 1 / 0
            // An odd scale must not get into the stored time: adding to infinity or NaN changes
            // nothing, so a sound scale could not bring the animation back later.
            Frames(2);
            *scale = 0;
            Frames(1);
            *scale = 1;
            const Vector2 before = HandOf(hero);
            Frames(1);
            EXPECT_NE(HandOf(hero).x, before.x) << odd;
        }
    }
}

TEST_F(SkeletonTest, ScriptsMayChooseAnAnimationBeforeItIsSeen) {
    canvas.sceneObject->SetActive(false);
    SkeletonGraphic& hero = MakeHero("wave");
    hero.GetAnimationState()->SetAnimation(0, "fall", false);
    canvas.sceneObject->SetActive(true);
    Frames(1);
    // There is no blend with the starting animation, as no frame has shown it. The hand hangs
    // straight below the arm at once, 20 down.
    EXPECT_NEAR(HandOf(hero).y, -20, 0.1f);
}

TEST_F(SkeletonTest, HigherTracksGoOverLowerOnes) {
    // The second animation now moves the hand and no longer turns the arm. Its key for x replaces
    // the hand's own 20, so the hand ends up 5 from the arm.
    data->animations[1].bones[0].bone = "hand";
    data->animations[1].bones[0].rotation.keys.clear();
    data->animations[1].bones[0].x.keys = {{0, 5}};
    LookUp();
    SkeletonGraphic& hero = MakeHero("wave");
    hero.GetAnimationState()->SetAnimation(7, "fall", true);
    Frames(6);
    EXPECT_LT(Maths::Distance(HandOf(hero), {10 + 5 * std::sqrt(0.5f), 5 * std::sqrt(0.5f)}), 1e-3f) << "what it has no keys for stays";
    hero.GetAnimationState()->SetEmptyAnimation(7, 0);
    Frames(1);
    // Without the upper track the hand is back at 20 from the arm, while the lower track has gone
    // on to 0.6 s: 54 degrees, or 0.942478 in radians.
    EXPECT_NEAR(HandOf(hero).Magnitude(), Vector2(10 + 20 * std::cos(0.942478f), 20 * std::sin(0.942478f)).Magnitude(), 1e-3f);
}

TEST_F(SkeletonTest, SlotsChangeTheirPicturesColoursAndOrder) {
    AnimationData& wave = data->animations[0];
    // The later key stands first here; what is shown must still follow the times.
    wave.slots = {{.slot = "hand", .attachments = {{0.5f, ""}, {0.2f, "arm"}}}};
    wave.slots[0].color.alphaKeys = {{1, 0}, {0, 1}};
    wave.drawOrder = {{0.2f, {"hand", "arm"}}};
    LookUp();
    SkeletonGraphic& hero = MakeHero("wave");
    hero.SetColor({1, 1, 1, 0.5f});
    const auto show = [&] {
        UI::MeshBuilder mesh;
        hero.FillMesh(mesh);
        std::string text;
        for (int i = 0; i < mesh.GetVertexCount(); i += 4)
            text += Format("{0} x {1} ", Maths::RoundToInt(Maths::Distance(mesh.Get(i).position, mesh.Get(i + 3).position)),
                           mesh.Get(i).color.a);
        return text;
    };
    Frame::Run();
    EXPECT_EQ(show(), "20 x 128 8 x 128 ");
    // At 0.3 s the hand's alpha is 0.5 * 0.7 * 255 = 89.25, so 89, and its picture is 20 wide
    // instead of 8. The arm does not fade and stays at 128.
    Frames(3);
    EXPECT_EQ(show(), "20 x 89 20 x 128 ") << "the hand lies below now, and is an arm";
    Frames(2);
    EXPECT_EQ(show(), "20 x 128 ");
}

// The same calls in the same order at any frame rate; those of an entry come before those of its state.
TEST_F(SkeletonTest, ListenersHearAllInOrder) {
    for (const int framerate : {100, 10, 3}) {
        Time::captureFramerate = framerate;
        SkeletonGraphic& hero = MakeHero();
        Skeleton::AnimationState& state = *hero.GetAnimationState();
        Listen<'s'>(state);
        const Ref<TrackEntry> entry = state.SetAnimation(0, "wave", true);
        // Added after SetAnimation has already raised the start, so the entry's own start is
        // missing from the log.
        Listen<'e'>(*entry);
        // The last frame is one step short of 2 s: at 1.99, 1.9 and about 1.67 s. The middle of
        // the second round has been passed each time but its end has not, hence one complete.
        Frames(framerate * 2);
        EXPECT_EQ(Take(), "s.start e.up s.up e.half s.half e.complete s.complete e.up s.up e.half s.half ") << framerate;
        state.SetAnimation(0, "fall", false);
        entry->Loop = false;
        Frames(framerate * 2);
        EXPECT_EQ(Take().substr(0, 8), "s.start ");
        // The test still holds the old entry, so it must not be handed out again for a new
        // animation.
        EXPECT_TRUE(state.SetAnimation(0, "fall", false) != entry);
        state.SetAnimation(0, "wave", false); // before anybody has seen the other one
        Take();
        hero.Clear();
        Frames(1);
        EXPECT_EQ(Take(), "");
    }
}

TEST_F(SkeletonTest, EntriesWaitJumpAndEnd) {
    SkeletonGraphic& hero = MakeHero();
    Skeleton::AnimationState& state = *hero.GetAnimationState();
    const Ref<TrackEntry> entry = state.SetAnimation(0, "wave", false);
    Listen<'e'>(*entry);
    entry->Delay = 0.25f;
    // These frames add up to 0.2 s, less than the delay. The fourth passes it by 0.05 s, and this
    // rest is not lost but becomes the entry's time.
    Frames(3);
    EXPECT_EQ(entry->GetTrackTime(), 0);
    EXPECT_EQ(Take(), "");
    Frames(1);
    EXPECT_NEAR(entry->GetTrackTime(), 0.05f, 1e-5f);
    EXPECT_EQ(Take(), "e.up ");
    // The jump from 0.05 to 0.7 skips the call at 0.5. At double speed the next two frames reach
    // 0.9 and 1.1 s, so the second passes the end.
    entry->SetTrackTime(0.7f);
    entry->TimeScale = 2;
    Frames(1);
    EXPECT_EQ(Take(), "") << "a jump";
    Frames(1);
    EXPECT_TRUE(entry->IsComplete());
    Frames(5);
    EXPECT_EQ(Take(), "e.complete ");
    state.SetEmptyAnimation(0, 0.1f);
    Frames(2);
    EXPECT_EQ(Take(), "e.end e.dispose ");
    entry->Reset();
    EXPECT_FALSE(entry->GetAnimation());
}

// Each listener ends the figure in another way, from within each of the calls.
TEST_F(SkeletonTest, WhoEndsItFromWithinIsTheLastToHear) {
    static SkeletonGraphic* hero;
    static void (*const ways[])() = {
        [] { DestroyNow(hero->sceneObject); }, [] { hero->sceneObject->SetActive(false); },
        [] { hero->SetEnabled(false); },       [] { hero->Clear(); },
        [] { hero->Initialize(true); },
    };
    static void (*end)();
    for (auto* way : ways) {
        end = way;
        for (const auto what : {&Skeleton::TrackEvents::Complete, &Skeleton::TrackEvents::End, &Skeleton::TrackEvents::Dispose}) {
            hero = &MakeHero();
            const Ref<SceneObject> object = hero->sceneObject;
            // State and entry are held here, as the listener may take the hero away while their
            // calls are still running.
            const Ref<Skeleton::AnimationState> state = hero->GetAnimationState();
            const Ref<TrackEntry> entry = state->SetAnimation(0, "fall", false);
            (*entry).*what += [](TrackEntry*) {
                // The entry's listener is heard before the state's. Once it has ended the hero,
                // the state's listener must stay silent.
                log += "last ";
                end();
            };
            (*state).*what += [](TrackEntry*) { log += "later "; };
            // Seven frames reach 0.6 s, past the animation's 0.5 s, so Complete has been heard.
            // End and Dispose need something to replace the entry, which the empty animation then
            // does.
            Frames(7);
            if (log.empty()) state->SetEmptyAnimation(0, 0);
            Frames(3);
            EXPECT_EQ(Take(), "last ");
            if (object) DestroyNow(object.Get());
        }
    }
}

TEST_F(SkeletonTest, ListenersMayAnswerAnEndWithAnimationsThatEndAtOnce) {
    static Skeleton::AnimationState* state;
    SkeletonGraphic& hero = MakeHero("wave");
    state = hero.GetAnimationState();
    Frames(1);
    static int rounds;
    rounds = 3;
    state->End += [](TrackEntry*) {
        if (rounds-- <= 0) return;
        // The next line replaces this entry before a frame has shown it, so it ends without a
        // blend and calls the state's listener again.
        Listen<'e'>(*state->SetAnimation(0, "fall", false));
        state->SetAnimation(0, "wave", true);
    };
    state->SetAnimation(0, "wave", true);
    Frames(1);
    EXPECT_EQ(Take(), "") << "what it causes is told in the next frame";
    Frames(10);
    EXPECT_EQ(Take(), "e.end e.dispose e.end e.dispose e.end e.dispose ");
    EXPECT_TRUE(complaints.empty());

    // Over a million answers must not be worked off in one go. The rounds left over show that the
    // chain was cut, with one complaint and not one for each frame.
    rounds = 1 << 20;
    state->SetAnimation(0, "wave", true);
    Frames(40);
    EXPECT_GT(rounds, 0);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

// Each end lets go of the listener, as both hold each other.
TEST_F(SkeletonTest, ListenersMayHoldWhatTheyListenTo) {
    using End = void (*)(SkeletonGraphic&);
    for (const End end : {
             +[](SkeletonGraphic& hero) { DestroyNow(hero.sceneObject); },
             +[](SkeletonGraphic& hero) { hero.Initialize(true); },
             +[](SkeletonGraphic& hero) {
                 Frames(1);
                 hero.GetAnimationState()->SetAnimation(0, "fall", false);
             },
             +[](SkeletonGraphic& hero) {
                 hero.GetAnimationState()->SetAnimation(0, "fall", false); // nobody has seen the other one, or will hear of its end
                 hero.sceneObject->SetActive(false);
             },
         }) {
        SkeletonGraphic& hero = MakeHero("wave");
        Ref<Watcher> watcher = New<Watcher>();
        watcher->entry = hero.GetAnimationState()->SetAnimation(0, "wave", true);
        watcher->entry->End += Bind<&Watcher::Hear>(*watcher);
        // Drops the test's own reference, so the ring alone keeps the watcher alive until the
        // entry lets go of its listeners.
        const WeakRef<Watcher> left = std::exchange(watcher, nullptr);
        EXPECT_TRUE(left);
        end(hero);
        Frames(5);
        EXPECT_FALSE(left);
    }
}

// Whatever a downloaded skeleton says.
TEST_F(SkeletonTest, DamagedOnesAreErrorsAndNothingElse) {
    using Damage = void (*)(SkeletonDataAsset&);
    for (const Damage damage : std::initializer_list<Damage>{
             [](SkeletonDataAsset& data) { std::swap(data.bones[0], data.bones[1]); },
             [](SkeletonDataAsset& data) { data.bones[0].parent = "arm"; },
             [](SkeletonDataAsset& data) { data.slots[0].bone = "leg"; },
             [](SkeletonDataAsset& data) { data.slots[0].attachment = "leg"; },
             [](SkeletonDataAsset& data) { data.animations[0].bones[0].bone = ""; },
             [](SkeletonDataAsset& data) { data.animations[0].slots = {{.slot = "leg"}}; },
             [](SkeletonDataAsset& data) {
                 data.animations[0].slots = {{.slot = "arm", .attachments = {{0, "leg"}}}};
             },
             [](SkeletonDataAsset& data) {
                 // A drawing order has to name each slot once; here one stands twice and the other
                 // is missing.
                 data.animations[0].drawOrder = {{0, {"arm", "arm"}}};
             },
             [](SkeletonDataAsset& data) {
                 data.animations[0].events = {{NAN, "never"}};
             },
             [](SkeletonDataAsset& data) { data.animations[0].duration = INFINITY; },
         }) {
        // Works on a copy, so that one damage does not carry over to the next or to the heroes
        // below.
        const Ref<SkeletonDataAsset> damaged = Cast<SkeletonDataAsset>(Instantiate(data.Get()));
        damage(*damaged);
        EXPECT_THROW(SkeletonDataAsset::StaticType().afterRestore(*damaged), std::runtime_error);
    }
    const Ref<Texture2D> other = New<Texture2D>(4, 4);
    data->attachments[1].sprite = Sprite::Create(other.Get(), {0, 0, 4, 4}, {});
    EXPECT_FALSE(MakeHero("wave").IsValid());
    EXPECT_EQ(std::exchange(complaints, {}),
              std::vector<std::string>{"[SkeletonGraphic]Initialize, the pictures of hero do not lie in one texture"});
    data->attachments[1].sprite = data->attachments[0].sprite;
    EXPECT_TRUE(MakeHero("fly").IsValid());
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[SkeletonGraphic]Initialize, hero has no animation \"fly\""});
}

TEST_F(SkeletonTest, SteadyFramesAllocateNothing) {
    data->animations[0].events.clear();
    // The 25 frames make 2.4 s, so with a length of 10 s no new round falls into the counted ones.
    data->animations[0].duration = 10;
    MakeHero("wave");
    Frames(5);
    const size_t before = CountAllocations();
    Frames(20);
    EXPECT_EQ(CountAllocations(), before);
}

// From pictures in a folder to a figure behind a mask.
TEST_F(SkeletonTest, AFigureStandsOnAScreen) {
    const TemporaryFolder folder;
    // Paints an ellipse that fills the picture, with a factor of 1.2 in the middle and 0.7 at the
    // rim. Outside it the colour stays and alpha is 0, so filtering at the rim mixes in no foreign
    // colour.
    const auto paint = [&](const std::string& name, int width, int height, const Color& color) {
        const Ref<Texture2D> picture = New<Texture2D>(width, height, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const float across = (static_cast<float>(x) + 0.5f) / static_cast<float>(width) * 2 - 1,
                            up = (static_cast<float>(y) + 0.5f) / static_cast<float>(height) * 2 - 1, distance = across * across + up * up;
                pixels.push_back(distance > 1 ? Color{color.r, color.g, color.b, 0} : color * (1.2f - 0.5f * distance));
                if (distance <= 1) pixels.back().a = 1;
            }
        picture->SetPixels(pixels);
        FileWriter::Write(folder / ("art/" + name + ".png"), picture->EncodeToPNG());
    };
    paint("body", 40, 60, {0.3f, 0.5f, 0.8f, 1});
    paint("head", 36, 36, {0.9f, 0.7f, 0.5f, 1});
    paint("limb", 14, 44, {0.7f, 0.3f, 0.3f, 1});
    FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"] })");
    FileWriter::Write(folder / "assets/hero/pictures.asset", R"({ "bake": "Atlas", "folder": "../../art" })");
    // Slots are drawn in this order, so the left arm lies behind the body and the right arm before
    // it. The limb's y of -18 hangs the picture below the joint about which it turns.
    FileWriter::Write(folder / "assets/hero/hero.asset", R"({ "SkeletonDataAsset": {
        "bones": [{ "name": "body" }, { "name": "head", "parent": "body", "y": 30 },
                  { "name": "left arm", "parent": "body", "x": -18, "y": 18, "rotation": -20 },
                  { "name": "right arm", "parent": "body", "x": 18, "y": 18, "rotation": 20 },
                  { "name": "left leg", "parent": "body", "x": -9, "y": -24 }, { "name": "right leg", "parent": "body", "x": 9, "y": -24 }],
        "slots": [{ "name": "left arm", "bone": "left arm", "attachment": "limb", "color": "#A0A0A0" },
                  { "name": "left leg", "bone": "left leg", "attachment": "limb" }, { "name": "right leg", "bone": "right leg", "attachment": "limb" },
                  { "name": "body", "bone": "body", "attachment": "body" }, { "name": "head", "bone": "head", "attachment": "head" },
                  { "name": "right arm", "bone": "right arm", "attachment": "limb" }],
        "attachments": [{ "name": "limb", "sprite": "./pictures.asset#limb", "y": -18 }, { "name": "body", "sprite": "./pictures.asset#body" },
                        { "name": "head", "sprite": "./pictures.asset#head", "y": 14 }],
        "animations": [{ "name": "wave", "duration": 1, "bones": [
            { "bone": "right arm", "rotation": [[0, 20], [0.5, 160], [1, 20]] }, { "bone": "head", "rotation": [[0, 0], [0.5, -15], [1, 0]] },
            { "bone": "left leg", "rotation": [[0, 0], [0.5, -25], [1, 0]] }] }] } })");
    Builder::Build build({.project = folder.path, .out = folder / "out"});
    ASSERT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
    const Ref<SkeletonDataAsset> figure = AssetBundle::LoadFromFile(folder / "out/server/hero")->LoadAsset<SkeletonDataAsset>("hero");
    ASSERT_TRUE(figure);

    UseScreen(320, 200);
    MakeImage(canvas, {0, 0, 320, 200}, {0.85f, 0.9f, 0.8f, 1});
    SkeletonGraphic& standing = Make<SkeletonGraphic>(canvas, {30, 40, 100, 120});
    UI::Image& window = MakeImage(canvas, {190, 50, 100, 130}, {1, 1, 0.9f, 1});
    window.sceneObject->AddComponent<UI::Mask>();
    SkeletonGraphic& waving = Make<SkeletonGraphic>(window, {55, -20, 40, 120});
    for (SkeletonGraphic* one : {&standing, &waving}) {
        one->skeletonDataAsset = figure;
        // The component existed before it had its asset, so it has to be set up anew.
        one->Initialize(true);
    }
    waving.GetAnimationState()->SetAnimation(0, "wave", true);
    // Six frames reach 0.5 s, the middle keys, where the right arm is raised furthest, to 160
    // degrees.
    Frames(6);
    ExpectPicture("hero");
    // Comes after the picture, as the figures draw what the bundle has loaded.
    AssetBundle::UnloadAllAssetBundles(true);
}

} // namespace Engine
