#pragma once

#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/scene/Frame.h"

#include <source_location>

namespace Engine {

// Draws whole frames of small scenes, with the shaders that ship with the client.
struct PictureTest : GraphicsTest {
    static void SetUpTestSuite();
    PictureTest();
    ~PictureTest() override;

    static void UseScreen(int width, int height); // at first 64 x 64
    static Camera& MakeCamera(const Vector3& position, const Vector3& target);
    static Light& MakeSun(const Vector3& direction, float intensity = 1);
    static SceneObject& MakeThing(PrimitiveType type, const Vector3& position, const Color& color = Color::white);
    static Material& MaterialOf(SceneObject& object) { return *object.GetComponent<Renderer>()->GetSharedMaterial(); }
    static void UseSky(); // blue above, white at the horizon

    // Compares the screen with `pictures/NAME.png` beside the test's source. What was drawn is left in `build/pictures`.
    static void ExpectPicture(const std::string& name, const std::source_location& test = std::source_location::current());
    static std::vector<std::byte> Draw(int frames = 1); // what is on the screen after them, pixel by pixel
    static size_t CountDifferences(const std::vector<std::byte>& a, const std::vector<std::byte>& b, int least = 3); // of so much
    static Color32 ScreenPixel(int x, int y) { return Pixel(Device::Screen(), x, y); }
};

} // namespace Engine
