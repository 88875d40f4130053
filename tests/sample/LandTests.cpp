/*
 * Plays the built sample and checks where its land ends. A ray from above tells what is ground,
 * and a search outward from the middle finds the edge. One test steers a mounted player against
 * that edge in four directions; the other takes small pictures and counts the pixels in which
 * nothing was drawn. Each starts its own game through Land and ends by expecting no logged errors.
 */
#include "sample/Play.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "world/cameras/CameraFollow.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::GameLayers;

namespace {

constexpr Vector3 middle = {12, 0, 92}; // of the valley

// Height of the ground at x and z; the y of the place plays no part, as the ray falls from 300.
// Empty where it meets neither layer.
std::optional<float> GroundAt(const Vector3& place) {
    RaycastHit hit;
    const int layers = 1 << GameLayers::Walkable | 1 << GameLayers::Road;
    if (!Physics::Raycast({{place.x, 300, place.z}, Vector3::down}, hit, {.mask = layers})) return {};
    return hit.point.y;
}

// The last ground from the middle on, less so many units.
Vector3 BeforeEdge(float yaw, float distance) {
    const Vector3 way = Quaternion::Euler(0, yaw, 0) * Vector3::forward;
    // Steps of 1 from 100 on: with ground up to 140 and none at 141, a distance of 25 gives 116
    // from the middle. With none at 100 already, it gives 75.
    float reach = 100;
    while (GroundAt(middle + way * reach)) ++reach;
    return middle + way * (reach - distance);
}

struct Land : Play {
    Land() {
        EXPECT_TRUE(Until([] { return !Log("[field]entered").empty(); }));
        Run("require('game.sky').SetTime(480)"); // noon of a dry day
    }
};

} // namespace

TEST(Sample, RocksStopWhoRidesOutOfTheValley) {
    Land land;
    land.Enter("Li");
    ASSERT_TRUE(land.Until([] { return SceneObject::Find("Li"); }));
    Screen::SetResolution(320, 180);
    Camera::Main()->cullingMask = 0; // nobody looks
    land.Frames(5);
    const Transform& hero = *SceneObject::Find("Li")->transform;
    auto& view = *SceneObject::Find("GameRoot/CameraFollow(Clone)")->GetComponent<Client::CameraFollow>();
    Play::Run("hero = require 'game.hero' me = hero.GetFigure() me:Ride(true)");
    for (int yaw = 20; yaw < 360; yaw += 90) {
        const Vector3 start = BeforeEdge(static_cast<float>(yaw), 25);
        Play::Run(Format("me:Place({0}, {1})", start.x, start.z));
        view.ChangeAngle({12, static_cast<float>(yaw)});
        land.Frames(2);
        Input::Touch(0, TouchPhase::Began, {28, 28});
        Input::Touch(0, TouchPhase::Moved, {28, 50}); // ahead
        float farthest = 0;
        // Six seconds at the 30 frames per second that Play sets, with a dash in frames 59, 119
        // and 179.
        for (int frame = 0; frame < 180; ++frame) {
            if (frame % 60 == 59) Play::Run("hero.Dash()");
            land.Frames(1);
            const Vector3 feet = hero.GetPosition();
            const std::optional<float> ground = GroundAt(feet);
            ASSERT_TRUE(ground) << "he has left the valley at " << ToText(feet);
            ASSERT_NEAR(*ground, feet.y, 0.1f) << ToText(feet);
            farthest = std::max(farthest, Maths::Distance(feet, start));
        }
        Input::Touch(0, TouchPhase::Ended, {28, 50});
        // He starts 25 units before the edge. Were he stopped within 10, the checks above would
        // pass without his ever coming near it.
        EXPECT_GT(farthest, 10) << "he is held up before, at " << yaw << " degrees";
    }
    EXPECT_EQ(land.Errors(), std::vector<std::string>());
}

// Whatever is not land is magenta.
TEST(Sample, HillsStandAllRoundTheValley) {
    Land land;
    SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    SceneObject::Find("Main/Clouds")->SetActive(false);
    constexpr int width = 160, height = 90;
    Screen::SetResolution(width, height);
    Camera& camera = *Camera::Main();
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = {1, 0, 1, 1};
    std::vector<Vector3> places = {{-90, 0, -55}, {8, 0, 62}, {114, 0, 262}}; // the hill, the church, the market place
    // Eight places 3 units before the edge make eleven in all, with five views from each: 55
    // pictures.
    for (int yaw = 0; yaw < 360; yaw += 45) places.push_back(BeforeEdge(static_cast<float>(yaw), 3));
    for (const Vector3& place : places)
        for (int yaw = 0; yaw < 360; yaw += 72) {
            constexpr float highest = 10; // that the player's view gets above the ground
            camera.transform->SetPositionAndRotation({place.x, GroundAt(place).value() + highest, place.z},
                                                     Quaternion::Euler(0, static_cast<float>(yaw), 0));
            land.Frames(2);
            const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
            int holes = 0;
            // Rows 0 to 45 of 90, one more than half. The bounds leave room around pure magenta,
            // so a slightly changed colour still counts.
            for (const Color& pixel : picture->GetPixels(0, 0, width, height / 2 + 1))
                holes += pixel.r > 0.6f && pixel.g < 0.3f && pixel.b > 0.6f;
            EXPECT_EQ(holes, 0) << "from " << ToText(place) << " at " << yaw << " degrees";
        }
    EXPECT_EQ(land.Errors(), std::vector<std::string>());
}
