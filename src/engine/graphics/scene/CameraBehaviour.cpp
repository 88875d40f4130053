/*
 * Passes the stages of a camera's drawing on to components that have the matching callback. Most
 * stages reach the components on the camera's own object, while `WillDraw` looks for those that
 * sit beside a renderer found by the given cull. Everything goes through `Call`, which skips
 * components that don't want the callback and reports exceptions.
 */
#include "engine/graphics/scene/CameraBehaviour.h"

#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/scene/Callbacks.h"

namespace Engine {

ENGINE_DESCRIBE(CameraBehaviour) {}

// A standard exception ends only this callback. It is reported under the callback's name, and the
// remaining components still get their turn.
template <auto Method, class... A> void CameraBehaviour::Call(const Callback& callback, A&... arguments) {
    if (!Wants(callback)) return;
    try {
        (this->*Method)(arguments...);
    } catch (const std::exception&) {
        CallbackErrors::Report(*this, callback.name);
    }
}

template <auto Method> void CameraBehaviour::CallAll(const Camera& camera, const Callback& callback) {
    // The size is read again in each round, so components added by a call are reached as well.
    for (size_t i = 0; i < camera.sceneObject->Components().size(); ++i) // as a call may add others
        if (auto* component = Cast<CameraBehaviour>(camera.sceneObject->Components()[i].Get())) component->Call<Method>(callback);
}

void CameraBehaviour::BeforeCull(const Camera& camera) { CallAll<&CameraBehaviour::OnBeforeCull>(camera, Calls::BeforeCull); }
void CameraBehaviour::BeforeRender(const Camera& camera) { CallAll<&CameraBehaviour::OnBeforeRender>(camera, Calls::BeforeRender); }
void CameraBehaviour::AfterRender(const Camera& camera) { CallAll<&CameraBehaviour::OnAfterRender>(camera, Calls::AfterRender); }

void CameraBehaviour::Image(RenderTexture& source, RenderTexture& destination) {
    Call<&CameraBehaviour::OnImage>(Calls::Image, source, destination);
}

// Few types have the callback, and there are few objects of them: starting there is cheaper than from each renderer.
std::span<const Type* const> CameraBehaviour::DrawWatchers() {
    static const std::vector<const Type*> types = [] {
        std::vector<const Type*> found;
        for (const Type* type : StaticType().Derived())
            if (Calls::WillDraw.IsIn(*type)) found.push_back(type);
        return found;
    }();
    return types;
}

void CameraBehaviour::WillDraw(Camera& camera, int cull) {
    // Collect them all first: a callback may draw another camera, which finds the same renderers again and comes back here.
    static std::vector<Ref<CameraBehaviour>> concerned;
    // Nested calls use the same list as a stack. If the outer call has collected three, the inner
    // one starts at 3 and cuts the list back to 3 when done.
    const size_t first = concerned.size();
    for (const Type* type : DrawWatchers())
        for (Object* object : type->objects) {
            auto& component = static_cast<CameraBehaviour&>(*object);
            if (!component.Wants(Calls::WillDraw)) continue;
            const auto isSeen = [&](const Ref<Component>& one) {
                const auto* renderer = Cast<Renderer>(one.Get());
                return renderer && renderer->WasFoundBy(cull);
            };
            // One visible renderer suffices, and a component is entered once however many there
            // are.
            if (std::ranges::any_of(component.sceneObject->Components(), isSeen)) concerned.emplace_back(&component);
        }
    // The reference is copied because a nested call may grow the list and move its items. It is
    // tested because an earlier callback may have destroyed the component.
    for (size_t i = first, end = concerned.size(); i < end; ++i)
        if (const Ref<CameraBehaviour> component = concerned[i]) component->Call<&CameraBehaviour::OnWillDraw>(Calls::WillDraw, camera);
    concerned.resize(first);
}

} // namespace Engine
