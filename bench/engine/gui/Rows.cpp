/*
 * Times a window with 297 rows of log text in the engine's Gui against the same lines in Dear
 * ImGui. LogRows draws its rows from OnGui while Gui::Step runs; PlainGui goes through a whole
 * ImGui frame but hands the result to no renderer. The engine's rows also carry colour and size
 * tags, which the plain ones lack.
 */
#include "Benchmark.h"
#include "Content.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/gui/Gui.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/Screens.h"

#include <imgui.h>

using namespace Engine;

namespace {

class LogRows : public Behaviour {
    ENGINE_TYPE(LogRows, Behaviour)

public:
    std::vector<std::string> rows;

private:
    // Far beyond the last row, to ask for the end of the log, as the plain side does too.
    Vector2 position = {0, 9e9};

    void OnGui() override {
        Gui::Window(1, {0, 0, 800, 600}, "Log", [&] {
            const Gui::Scroll scroll(position);
            for (const std::string& row : rows) Gui::Toggle(false, row);
        });
    }
};
ENGINE_DESCRIBE(LogRows) {}

struct PlainGui {
    PlainGui() {
        ImGui::CreateContext();
        ImGui::GetIO().DisplaySize = {800, 600};
        // Keeps ImGui from reading or writing a settings file.
        ImGui::GetIO().IniFilename = nullptr;
        unsigned char* pixels;
        int width, height;
        // Asking for the pixels builds the font atlas, which NewFrame needs as no renderer does it
        // here. The pixels themselves are not used.
        ImGui::GetIO().Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    }
    ~PlainGui() { ImGui::DestroyContext(); }

    static void Pass(const std::vector<std::string>& rows) {
        ImGui::NewFrame();
        ImGui::SetNextWindowSize({800, 600});
        ImGui::Begin("Log");
        for (const std::string& row : rows) ImGui::Selectable(row.c_str());
        // Called after the last row, with 1 for the bottom edge, so the window scrolls to the end.
        ImGui::SetScrollHereY(1);
        ImGui::End();
        ImGui::Render();
    }
};

} // namespace

BENCHMARK("gui/rows", "us") {
    OpenContent(); // for the font
    OpenScreen();
    auto& log = *SceneObject::Make("Log")->AddComponent<LogRows>();
    std::vector<std::string> plainRows;
    for (int i = 0; i < 297; ++i) {
        plainRows.push_back("[12:00:00.000] Line " + std::to_string(i) + " of a log that tells what the game does");
        log.rows.push_back("<color=#FFEB04><size=16>" + plainRows.back() + "</size></color>");
    }
    Callbacks::Start();
    const PlainGui plain;
    // A few steps ahead of the clock, to leave first-time work out of the measurement.
    for (int i = 0; i < 5; ++i) Gui::Step();
    const auto pass = [] {
        Gui::Step();
        FrameQuads::EndFrame();
        ++StreamBuffer::frame; // what was drawn gives its memory back
    };
    benchmark.Compare(pass, [&] { PlainGui::Pass(plainRows); });
    SceneManager::UnloadAll();
    Gui::Forget();
    AssetBundle::UnloadAllAssetBundles(true);
}
