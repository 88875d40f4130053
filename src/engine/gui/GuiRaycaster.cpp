/*
 * Puts a raycaster on an object that survives scene loads and reports one hit wherever the pointer
 * is on pixels listed in Pass::covered.
 */
#include "engine/gui/GuiRaycaster.h"

#include "engine/gui/Pass.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneManager.h"

#include <algorithm>
#include <limits>

namespace Engine::Gui {

ENGINE_DESCRIBE(GuiRaycaster) {}

static WeakRef<SceneObject> surface;

void GuiRaycaster::Appear() {
    if (surface) return;
    surface = SceneObject::Make("Developer GUI").Get();
    SurviveSceneLoads(*surface);
    surface->AddComponent<GuiRaycaster>();
}

void GuiRaycaster::Vanish() {
    if (surface) Destroy(std::exchange(surface, nullptr).Get());
}

void GuiRaycaster::Raycast(EventSystems::PointerEventData& data, std::vector<EventSystems::RaycastResult>& list) {
    // Event positions count from the bottom and the covered rectangles from the top: on a screen
    // 1080 high, 1000 becomes 80.
    const Vector2 fromTop = {data.position.x, static_cast<float>(Screen::GetHeight()) - data.position.y};
    if (std::ranges::any_of(Pass::covered, [&](const Rect& pixels) { return pixels.Contains(fromTop); }))
        list.push_back({.sceneObject = sceneObject, .sortingOrder = std::numeric_limits<int>::max()});
}

} // namespace Engine::Gui
