/*
 * Opens the connection to OpenGL and closes it. `Open` tries an SDL window first if one is wanted
 * and otherwise, or if that fails, takes EGL without a surface, so either `windowContext` or
 * `context` is set. Without a window, filling it, showing it and setting its swap interval do
 * nothing. Other code may talk to OpenGL only after `Open` has made a context current.
 */
#include "engine/graphics/device/Context.h"

#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>
#include <SDL_syswm.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

EGLDisplay display = EGL_NO_DISPLAY; // without a window
EGLContext context = EGL_NO_CONTEXT;
SDL_GLContext windowContext = nullptr;

// The buffers that a window needs so that a picture can be drawn straight into it.
constexpr std::pair<SDL_GLattr, int> windowBits[] = {{SDL_GL_ALPHA_SIZE, 8}, {SDL_GL_DEPTH_SIZE, 24}, {SDL_GL_STENCIL_SIZE, 8}};
bool hasWindowBits = false;

// A display that is smaller than the game wants gets a smaller picture of the same shape.
void FitWindow(int width, int height) {
    SDL_Rect room;
    int top = 0, left = 0, bottom = 0, right = 0;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(Screen::window), &room) != 0) return;
    SDL_GetWindowBordersSize(Screen::window, &top, &left, &bottom, &right);
    // The tighter side decides. For 1600x1200 in a room of 810x1000, with borders of 5 left and
    // right and 40 in all above and below, it is min(800 / 1600, 960 / 1200) = 0.5, which gives
    // 800x600.
    const float scale = std::min(static_cast<float>(room.w - left - right) / width, static_cast<float>(room.h - top - bottom) / height);
    // Borders that use up the room give 0 or less: the window then stays as it is.
    if (scale >= 1 || scale <= 0) return;
    Screen::SetResolution(static_cast<int>(width * scale), static_cast<int>(height * scale));
    SDL_SetWindowSize(Screen::window, Screen::GetWidth(), Screen::GetHeight());
    SDL_SetWindowPosition(Screen::window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
}

// By default X ends a program at once, such as one that uses its window after another program has destroyed it.
int QuitOnError(::Display* connection, XErrorEvent* error) {
    std::array<char, 100> text;
    XGetErrorText(connection, error->error_code, text.data(), text.size());
    if (!Application::IsQuitting()) Debug::Log(std::string("[Device]the game quits, as X says ") + text.data());
    Application::Quit();
    // X ignores the value. That the handler returns at all is what lets the game end in its own
    // way.
    return 0;
}

// Returns false unless both the window and its context exist. What was half made is closed before
// that, so that `Open` can go on without a display.
bool OpenWindow(int width, int height) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // `Application` has its own
    XSetErrorHandler(&QuitOnError);                // before SDL, which restores it at its end
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    // The offscreen driver counts as a display only if a hint has named a driver; picked by SDL
    // itself, it leads to EGL instead.
    const bool hasDisplay = driver != "dummy" && (driver != "offscreen" || SDL_GetHint(SDL_HINT_VIDEODRIVER)); // which tests ask for
    // SDL reads these attributes when it creates the window and the context, so they must be set
    // before both.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 2);
    for (const auto& [part, bits] : windowBits) SDL_GL_SetAttribute(part, bits);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, Debug::IsDebugBuild() ? SDL_GL_CONTEXT_DEBUG_FLAG : 0);
    const unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (hasDisplay)
        Screen::window =
            SDL_CreateWindow(Application::GetProductName().c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (Screen::window) {
        FitWindow(width, height);
        windowContext = SDL_GL_CreateContext(Screen::window);
    }
    if (!windowContext) Context::Close();
    // The driver may give other sizes than those asked for. Each must match exactly: 32 bits of
    // depth instead of 24 count as a no, too.
    hasWindowBits = windowContext && std::ranges::all_of(windowBits, [](const auto& part) {
                        int bits;
                        return SDL_GL_GetAttribute(part.first, &bits) == 0 && bits == part.second;
                    });
    return windowContext;
}

void OpenWithoutDisplay() {
    const auto check = [](bool isGood, const char* what) {
        if (!isGood) throw std::runtime_error(std::string("OpenGL ES 3.2 is missing: ") + what);
    };
    // The result needs no check of its own, as `eglInitialize` refuses `EGL_NO_DISPLAY`.
    display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    check(eglInitialize(display, nullptr, nullptr), "no EGL without a display");
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint wanted[] = {EGL_CONTEXT_MAJOR_VERSION, 3,       EGL_CONTEXT_MINOR_VERSION, 2, EGL_CONTEXT_OPENGL_DEBUG,
                             Debug::IsDebugBuild(),     EGL_NONE};
    context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wanted);
    check(context != EGL_NO_CONTEXT, "no context");
    // Without a surface there is no window's frame buffer 0 to draw into, only those that the
    // program makes.
    check(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context), "the context cannot be used");
}

void GL_APIENTRY LogMessage(GLenum source, GLenum type, GLuint, GLenum severity, GLsizei, const GLchar* message, const void*) {
    // Messages of the compiler are logged elsewhere, with the shader's files.
    if (severity == GL_DEBUG_SEVERITY_NOTIFICATION || source == GL_DEBUG_SOURCE_SHADER_COMPILER) return;
    const std::string text = "[Device]" + std::string(message) + Device::Place();
    if (type == GL_DEBUG_TYPE_ERROR || type == GL_DEBUG_TYPE_UNDEFINED_BEHAVIOR)
        Debug::LogError(text);
    else
        Debug::LogWarning(text);
}

} // namespace

void Context::Open(bool wantsWindow, int width, int height) {
    if (!wantsWindow || !OpenWindow(width, height)) {
        if (wantsWindow) Debug::Log("[Device]there is no display: the game runs without a window");
        OpenWithoutDisplay();
    }
    if (Debug::IsDebugBuild()) {
        glEnable(GL_DEBUG_OUTPUT);
        // Messages then come within the call that caused them, so `LogMessage` asks for
        // `Device::Place` at the right moment.
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallback(&LogMessage, nullptr);
    }
    CardState::Reset();
}

// The order matters: the context goes before its window, and the window before SDL's video part.
// Each handle is emptied as it goes, so a second call finds nothing to do.
void Context::Close() {
    if (windowContext) SDL_GL_DeleteContext(std::exchange(windowContext, nullptr));
    if (Screen::window) SDL_DestroyWindow(std::exchange(Screen::window, nullptr));
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    if (context != EGL_NO_CONTEXT) {
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(display, std::exchange(context, EGL_NO_CONTEXT));
    }
}

bool Context::IsOpen() { return windowContext || context != EGL_NO_CONTEXT; }

// The frame buffer stays 0, which is the window's own. The size is in pixels, which can be more
// than the window's size on a dense display.
static CardState::Pixels Window() {
    CardState::Pixels window{};
    SDL_GL_GetDrawableSize(Screen::window, &window.width, &window.height);
    return window;
}

bool Context::HasWindow() {
    if (!windowContext) return false;
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    // Only X11 is asked; on other systems the window counts as present.
    if (!SDL_GetWindowWMInfo(Screen::window, &info) || info.subsystem != SDL_SYSWM_X11) return true;
    ::Window root;
    int x, y;
    unsigned width, height, border, depth;
    // Gives 0 if the window is gone; X then also calls `QuitOnError`, which quits the game.
    return XGetGeometry(info.info.x11.display, info.info.x11.window, &root, &x, &y, &width, &height, &border, &depth);
}

bool Context::CanDrawIntoWindow(int width, int height) { return hasWindowBits && Window() == CardState::Pixels{0, width, height}; }
void Context::FillWindow(const CardState::Pixels& picture) {
    if (HasWindow()) CardState::Copy(picture, Window(), GL_COLOR_BUFFER_BIT, true);
}
void Context::ShowWindow() {
    if (windowContext) SDL_GL_SwapWindow(Screen::window);
}

void Context::SetSwapInterval(int refreshes) {
    static int current = -1;
    // Without a window `current` is not touched, so the first request that finds one is still
    // sent.
    if (windowContext && std::exchange(current, refreshes) != refreshes) SDL_GL_SetSwapInterval(refreshes);
}

bool Context::Has(std::string_view extension) {
    int count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (int i = 0; i < count; ++i)
        if (extension == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, static_cast<GLuint>(i)))) return true;
    return false;
}

} // namespace Engine
