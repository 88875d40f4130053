/*
 * Opens the engine's device in child processes and checks what arrives in the window and which
 * sizes are accepted. OpenWindow prepares driver, settings and size, opens the device and lets
 * some frames pass. DrawFrames then goes through one long sequence in which most steps build on
 * the picture that the last one left. Each child ends with an exit code made from its own
 * failures, since the parent sees nothing else of them.
 */
#include "engine/graphics/Shader.h"
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/ScreenTarget.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"

#include <SDL_syswm.h>

#include <cstdio>
#include <cstdlib>

namespace Engine {

namespace {

constexpr Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255};

// The variable, the setting and the size have to be in place before Device::Open. Messages other
// than plain logs count as failures, so a complaint by the engine also changes the exit code of
// the child.
void OpenWindow(int width, int height, const char* driver = "offscreen") { // which needs no display
    setenv("SDL_VIDEODRIVER", driver, 1);
    Settings::Override("display=window");
    Screen::SetResolution(width, height);
    Debug::messageReceived += [](const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) ADD_FAILURE() << text;
    };
    Device::Open();
    for (int i = 0; i < ScreenTarget::framesToSettle; ++i) Device::Clear(true, true), Device::Present();
}

// Reads the window itself, frame buffer 0, whatever target the engine has bound. As usual in
// OpenGL y counts from the bottom: in a window 32 high, (3, 30) lies near the top and (3, 3) near
// the bottom.
Color32 WindowPixel(int x, int y) {
    CardState::BindFrameBuffer(0);
    Color32 pixel;
    glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    return pixel;
}

// Expects a window of 32 by 32. The order matters, as later checks read pixels that earlier steps
// have drawn.
void DrawFrames() {
    RenderTexture& screen = Device::Screen();
    // The max lifts the lower vertices to the middle, which leaves only the upper half. With
    // OpenGL's default depth range a z of 0.9 becomes a depth of 0.95, which is behind the 0.5
    // that the clears below write.
    const Ref<Shader> farGreen = New<Shader>(R"(@shader Test
@pass
@vertex
void main() { gl_Position = vec4(Position.x, max(Position.y, 0.0), 0.9, 1.0); }
@fragment
out vec4 color;
void main() { color = vec4(0.0, 1.0, 0.0, 1.0); }
)");
    const auto drawGreen = [&](RenderTexture* depth) {
        Device::SetTarget({&screen, depth});
        GraphicsTest::DrawQuad(*farGreen); // on the upper half
    };
    Device::Clear(true, true, Color::red, 0.5f);
    drawGreen(&screen);
    EXPECT_EQ(WindowPixel(3, 30), red) << "behind what is there";
    drawGreen(nullptr);
    EXPECT_EQ(WindowPixel(3, 30), green) << "without a depth buffer nothing is in front";
    EXPECT_EQ(WindowPixel(3, 3), red);
    EXPECT_FALSE(screen.IsCreated()) << "no texture between the picture and the window";

    const Ref<RenderTexture> copy = New<RenderTexture>(RenderTextureDescriptor{.width = 32, .height = 32});
    // The copy has to read from the window, as the screen has no texture yet, and must not create
    // one: IsCreated is checked again below.
    ASSERT_TRUE(Device::Copy(screen, *copy));
    EXPECT_EQ(GraphicsTest::Pixel(*copy, 3, 30), green);
    EXPECT_FALSE(screen.IsCreated());
    Device::Present();
    EXPECT_EQ(WindowPixel(3, 30), green);

    // Only the corner up to 8 by 8 turns red: (3, 3) lies in it, (3, 30) does not and has to keep
    // its green. The scissor is taken off again before the next draw, which would otherwise be cut
    // as well.
    Device::SetScissor(Rect{0, 0, 8, 8});
    Device::Clear(true, true, Color::red, 0.5f);
    Device::SetScissor({});
    Device::SetTarget({copy.Get()});
    PropertyBlock values;
    values.SetTexture("_MainTex", &screen);
    GraphicsTest::DrawQuad(*GraphicsTest::FullScreen("uniform sampler2D _MainTex;", "color = texture(_MainTex, uv);"), &values.GetValues());
    EXPECT_EQ(GraphicsTest::Pixel(*copy, 3, 3), red) << "whoever samples it gets what was drawn until now";
    EXPECT_EQ(GraphicsTest::Pixel(*copy, 3, 30), green) << "a frame that clears only a part goes on with the last picture";
    drawGreen(&screen);
    Device::Present();
    EXPECT_EQ(WindowPixel(3, 3), red);
    EXPECT_EQ(WindowPixel(3, 30), green) << "drawing went on where the picture now is";
    Device::Present();
    EXPECT_EQ(WindowPixel(3, 3), red) << "without a new picture the last one stays";

    // The window stays at 32 by 32 while the picture shrinks to 16 by 16. Pixel (30, 30) lies
    // beyond the picture's own size, so it turns green only if the picture is stretched.
    Screen::SetResolution(16, 16);
    Device::Present();
    Device::Clear(true, true, Color::green);
    Device::Present();
    EXPECT_EQ(WindowPixel(30, 30), green) << "one of another size fills it";
    // While held, the red frame is presented but the window goes on showing green. The same frame
    // shows once the hold ends.
    for (const bool isHeld : {true, false}) {
        Screen::isHeld = isHeld;
        Device::Clear(true, true, Color::red);
        Device::Present();
        EXPECT_EQ(WindowPixel(30, 30), isHeld ? green : red);
    }
}

} // namespace

// All other tests draw without a window, so this one has a process of its own.
TEST(WindowTest, ThePictureGoesStraightIntoAWindowOfItsSize) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [] {
        OpenWindow(32, 32);
        DrawFrames();
        std::_Exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

// The wanted size is twice as wide as high and has to keep that shape when it shrinks. The width
// is what limits it: on a display 1024 wide, the screen would become 1024 by 512.
TEST(WindowTest, NoneIsLargerThanTheDisplay) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [] {
        OpenWindow(4000, 2000);
        const Screen::Resolution display = Screen::GetCurrentResolution();
        EXPECT_EQ(Screen::GetWidth(), display.width);
        EXPECT_EQ(Screen::GetHeight(), display.width / 2);
        std::_Exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

TEST(WindowTest, TheGameQuitsWhenAnotherProgramDestroysIt) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [] {
        // Exit handlers run in reverse order, so this one, registered before the device opens,
        // runs after those that come later. It replaces the 0 passed to std::exit below by the
        // real result.
        std::atexit([] { std::_Exit(testing::Test::HasFailure()); }); // once the device has closed: drivers leave memory behind
        // A display that ends with its last user, and says its number.
        std::FILE* server = popen("Xvfb -displayfd 1 -terminate -screen 0 640x480x24 2>/dev/null", "r");
        int number = -1;
        // Waits until the server writes its number into the pipe, which it does once it accepts
        // connections. A failed ASSERT only leaves the lambda, and a death test whose statement
        // returns counts as failed.
        ASSERT_EQ(std::fscanf(server, "%d", &number), 1);
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        OpenWindow(32, 32, "x11");
        SDL_SysWMinfo info;
        // SDL requires the version to be filled in before the call, to know the layout of the
        // struct.
        SDL_VERSION(&info.version);
        ASSERT_TRUE(SDL_GetWindowWMInfo(Screen::window, &info));
        // A second connection to the same display, found through DISPLAY, plays the other program.
        Display* other = XOpenDisplay(nullptr);
        XDestroyWindow(other, info.info.x11.window);
        XCloseDisplay(other);
        for (int i = 0; i < 10; ++i) Device::Clear(true, true), Device::Present();
        EXPECT_TRUE(Application::IsQuitting());
        std::exit(0); // which closes the device, too
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

TEST(WindowTest, SizesBeyondTheCardAreNotTaken) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [] {
        Settings::Override("display=none");
        // The first call opens the device with the tried size, later ones hand it over by a
        // Present. Reading the outermost pixel shows that the target really has the size that
        // Screen reports.
        const auto expectAfter = [](int tried, int width, int height) {
            Screen::SetResolution(tried, tried);
            Device::IsOpen() ? Device::Present() : Device::Open();
            EXPECT_EQ(std::pair(Screen::GetWidth(), Screen::GetHeight()), std::pair(width, height));
            Device::Clear(true, true, Color::red);
            EXPECT_EQ(GraphicsTest::Pixel(Device::Screen(), width - 1, height - 1), red);
        };
        // 1 << 20 is 1048576 pixels a side. Refused at the start, it leaves the default size.
        // Refused after 32 by 32 was accepted, it leaves 32 by 32.
        expectAfter(1 << 20, Screen::defaultWidth, Screen::defaultHeight);
        expectAfter(32, 32, 32);
        expectAfter(1 << 20, 32, 32);
        std::_Exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

} // namespace Engine
