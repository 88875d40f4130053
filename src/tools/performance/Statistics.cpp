/*
 * Draws the scripts' memory, a button that collects their garbage and the frame rate, and, in a
 * second component, two buttons that switch a shader keyword. Statistics counts frames in OnFrame,
 * while OnGui works out the rate and resets the counts, so they go on adding up while nothing is
 * drawn.
 */
#include "tools/performance/Statistics.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "script/State.h"

namespace Kestrom {

ENGINE_DESCRIBE(Statistics) {}

void Statistics::OnFrame() {
    passed += Time::GetDeltaTime();
    ++frames;
}

void Statistics::OnGui() {
    if (!LuaState || LuaState != Script::State::Main()) return;
    const auto screen = static_cast<float>(Screen::GetHeight());
    const float width = 120 * screen / 768, height = 30 * screen / 768;
    // Cuts to two decimals: 51234 KB become 5003 hundredths, shown as 50.03.
    const int hundredths = LuaState->GetMemoryKB() * 100 / 1024;
    Gui::LabelAt({0, screen - height, width, height}, Format("lua: {0}MB", static_cast<float>(hundredths) / 100));
    if (Gui::ButtonAt({width, screen - height, width, height}, "Lua GC")) LuaState->CollectGarbage();
    if (frames > 9) {
        fps = Maths::ToInt(static_cast<float>(frames) / passed); // the lowest number while time stands still
        passed = 0, frames = 0;
    }
    Gui::LabelAt({0, screen - 2 * height, width, height}, Format("fps: {0}", fps));
}

} // namespace Kestrom

namespace Client {

ENGINE_DESCRIBE(FeatureTest) {}

void FeatureTest::OnCreate() {
    if (Renderer* renderer = GetComponent<Renderer>()) material = renderer->GetSharedMaterial();
}

void FeatureTest::OnGui() {
    // The button comes first in the condition, so that it is drawn even without a material.
    if (Gui::Button("Enable") && material) material->EnableKeyword("ENABLE_CLIP_RECT");
    if (Gui::Button("DisEnable") && material) material->DisableKeyword("ENABLE_CLIP_RECT");
}

} // namespace Client
