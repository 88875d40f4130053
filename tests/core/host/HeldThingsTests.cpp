/*
 * Checks that fingers still holding a joystick and a dragged part cause no trouble when the screen
 * under them goes away. Scripts note each change of the stick's touched state, so Notes() shows
 * whether a held stick is released. The same screen is built and held again for each way of
 * ending: a scene change, a restart, fingers lifted as usual, and the end of the game. Each touch
 * is followed by one frame, in which the game handles it.
 */
#include "core/host/GameTest.h"
#include "engine/gestures/GestureInput.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/graphics/Image.h"
#include "script/State.h"
#include "ui/controls/ButtonCompanions.h"
#include "ui/touch/UIDrag.h"
#include "ui/touch/UIJoystick.h"

using namespace Engine;

namespace {

// A screen with a stick, a thing that can be dragged, and a button that clicks. Fingers hold the first two when it ends.
struct HeldThingsTest : GameTest {
    HeldThingsTest() {
        Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["content", "assets"],
            "scenes": ["Start.scene", "Next.scene"] })");
        Write("assets/Next.scene", R"({ "objects": [{ "name": "Sign" }] })");
        WriteStartUp(R"(
            function GameUpdate() end
            function GameLateUpdate() end
            PlayAudio = note
            function listen(stick) stick:AddIsTouchedListener(function(isTouched) note(tostring(isTouched)) end) end)");
        Start();
        // One frame lets the start-up script run, which defines the listen function that
        // MakeScreen() calls.
        Frames(1);
    }

    static SceneObject& MakePart(const Canvas& canvas, float x) {
        SceneObject& part = *SceneObject::Make("Part", canvas.transform);
        part.AddComponent<UI::Image>();
        // Put() touches at the same height of 300, so x alone decides which part a finger meets.
        // The cast is unchecked and relies on the part having a RectTransform by now.
        static_cast<RectTransform&>(*part.transform).SetPosition({x, 300, 0});
        return part;
    }
    void MakeScreen() const {
        SceneObject::Make("Gestures")->AddComponent<Touch::GestureInput>();
        Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        canvas.sceneObject->AddComponent<UI::GraphicRaycaster>();
        Frame::Run();
        SceneObject& ring = MakePart(canvas, 200);
        // The ring stays inactive until the stick has its thumb and visibleRoot, so that it is not
        // enabled half set up.
        ring.SetActive(false);
        SceneObject::Make("thumb", ring.transform)->AddComponent<RectTransform>();
        auto& stick = *ring.AddComponent<Client::UIJoystick>();
        stick.visibleRoot = &ring;
        ring.SetActive(true);
        MakePart(canvas, 400).AddComponent<Client::UIDrag>()->isCanDrag = true;
        MakePart(canvas, 600).AddComponent<Kestrom::ClickSound>()->audioAsset = {"audio", "click"};
        Client::GameRoot::Instance()->GetLuaState()->SetGlobal("stick", &stick);
        Run("listen(stick)");
        Frame::Run();
    }
    static void Put(int finger, TouchPhase phase, float x) {
        Input::Touch(finger, phase, {x, 300});
        Frame::Run();
    }
    static void Hold() {
        Put(0, TouchPhase::Began, 200);
        Put(1, TouchPhase::Began, 400);
        Put(1, TouchPhase::Moved, 500);
        // Moving from 400 to 500 must have started a drag; a Canvas on the dragged part is the
        // sign of it. Both fingers stay down.
        EXPECT_TRUE(FindObjectOfType<Client::UIDrag>()->GetComponent<Canvas>());
    }
    static void LetGo() {
        Put(0, TouchPhase::Ended, 220);
        Put(1, TouchPhase::Ended, 500);
    }
};

TEST_F(HeldThingsTest, TheyEndWithTheGameAndWithTheScene) {
    MakeScreen();
    Hold();
    EXPECT_EQ(Notes(), "true");
    SceneManager::LoadScene("Next");
    Frames(1);
    // Finger 0 was never lifted, so this "false" comes from the stick going away with its scene.
    EXPECT_EQ(Notes(), "false") << "nobody runs on in the next scene";
    // Lifts the fingers after their targets are gone, which must do no harm and lets the next
    // Hold() begin with new touches.
    LetGo();

    MakeScreen();
    Hold();
    // Empties the notes, so that the last round compares only its own.
    Notes();
    Client::GameRoot::Instance()->Restart();
    Frames(3);
    EXPECT_FALSE(Touch::GestureInput::On_TouchStart);
    EXPECT_FALSE(FindObjectOfType<Client::UIJoystick>());
    LetGo();

    MakeScreen();
    Hold();
    LetGo();
    EXPECT_EQ(Notes(), "true false");
    Put(0, TouchPhase::Began, 600);
    Put(0, TouchPhase::Ended, 600);
    // PlayAudio is note in the start-up script, so the button's click writes its two audio names.
    EXPECT_EQ(Notes(), "audio click");
    Hold();
    End();
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

} // namespace
