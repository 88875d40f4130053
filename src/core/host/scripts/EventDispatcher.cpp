#include "core/host/scripts/EventDispatcher.h"

#include "core/Profilings.h"
#include "engine/object/maths/Quaternion.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"
#include "script/State.h"

ENGINE_LIST(Engine::Ref<Engine::Component>, "Sys::Collections::Generic::List<Component>")
ENGINE_LIST(int, "Sys::Collections::Generic::List<int>")

namespace Client {

ENGINE_DESCRIBE(EventDispatcher) { type.OnePerObject(); }

template <class T> Ref<Sys::List<T>> EventDispatcher::Reports<T>::MakeList() {
    const auto list = New<Sys::List<T>>();
    list->items.reserve(256);
    return list;
}

// Reports that come in meanwhile wait for the next frame. Those delivered are gone, even if the script fails or is missing.
template <class T> void EventDispatcher::Reports<T>::Deliver() {
    using namespace SrpEngine::Analyze;
    if (list->items.empty()) return;
    std::swap(list, delivered);
    if (function) {
        Profilings::Begin(section, ProfilingLevel::Level1);
        Debug::Guard("EventDispatcher", kind, [&] { function.Call(delivered); });
        Profilings::End(section, ProfilingLevel::Level1);
    }
    delivered->Clear();
}

template <class F> void EventDispatcher::ForEachKind(F visit) {
    visit(disabledSceneObjAttach);
    visit(enabledSceneObjAttach);
    visit(destroyedSceneObjAttach);
    visit(disabledLoadRawImage);
    visit(enabledLoadRawImage);
    visit(destroyedLoadRawImage);
}

void EventDispatcher::OnFrame() {
    if (!hasFunctions) return;
    ForEachKind([](auto& reports) { reports.Deliver(); });
}

void EventDispatcher::FindFunctions(Script::State& state) {
    ForEachKind([&](auto& reports) { reports.function = state.Find(reports.kind + "Event"); });
    uiMouseClickEffect = state.Find("UIMouseClickEffectEvent");
    projectileSingleEffect = state.Find("ProjectileSingleEffectEvent");
    hasFunctions = true;
}

void EventDispatcher::OnProjectileSingleEffect(Component* effect, const Vector3& position, const Quaternion& rotation,
                                               bool hitEffectWithRotation, const Vector3& sourceScale, int layer) const {
    projectileSingleEffect.Call(effect, position, rotation, hitEffectWithRotation, sourceScale, layer);
}

void EventDispatcher::OnUIMouseClickEffect(SceneObject* effect, const std::vector<SceneObject*>& effects, Component* canvas,
                                           Transform* click) const {
    uiMouseClickEffect.Call(effect, effects, canvas, click);
}

} // namespace Client
