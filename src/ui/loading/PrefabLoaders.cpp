/*
 * Fills places in screens with parts made from templates, and stores lists of such templates. Each
 * loader makes its object when enabled and hands it to `Take`, which keeps it and calls whoever
 * asked through `Wait`; once a part is kept, enabling the loader again makes no other.
 */
#include "ui/loading/PrefabLoaders.h"

#include "assets/pools/PrefabPool.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"

ENGINE_LIST(Engine::Ref<Client::NodePrefabElement>, "Sys::Collections::Generic::List<NodePrefabElement>")

namespace Client {

// A copy takes the note of the part along, so that a loader copied after it was filled does not
// make a second one.
ENGINE_DESCRIBE(UIPrefabLoader) { CopyNotes(&UIPrefabLoader::instance); }
ENGINE_DESCRIBE(UIPrefabLoaderAsync) { type.Field("prefab", &UIPrefabLoaderAsync::prefab); }
ENGINE_DESCRIBE(UIPrefabLoaderSync) { type.Field("prefab", &UIPrefabLoaderSync::prefab); }
ENGINE_DESCRIBE(UIPrefabPanel) { type.Field("panel", &UIPrefabPanel::panel); }
ENGINE_DESCRIBE(NodePrefabElement) {}
ENGINE_DESCRIBE(NodePrefabList) {
    type.Field("nodeList", &NodePrefabList::authored)
        .Field("nodeRoot", &NodePrefabList::nodeRoot)
        .BeforeStore<&NodePrefabList::BeforeStore>()
        .AfterRestore<&NodePrefabList::AfterRestore>();
}
void NodePrefabList::Authored::Describe(TypeBuilder<Authored>& type) { type.Field("prefab", &Authored::prefab); }
ENGINE_DESCRIBE(UIBundleDependChecker) { type.Field("list", &UIBundleDependChecker::list); }
void UIBundleDependChecker::UIDependItem::Describe(TypeBuilder<UIDependItem>& type) {
    type.Field("prefabFloder", &UIDependItem::prefabFloder).Field("atlasFloder", &UIDependItem::atlasFloder);
}

void UIPrefabLoader::Wait(const Sys::Action<SceneObject*>& wait) {
    if (!instance)
        waitLoad = wait;
    else if (wait)
        wait(instance.Get());
}

// The callback is taken out before it is called, so it runs once. A null part drops it uncalled,
// and the next enabling tries again.
void UIPrefabLoader::Take(Ref<SceneObject> made) {
    instance = std::move(made);
    if (const auto waiting = std::exchange(waitLoad, {}); instance && waiting) waiting(instance.Get());
}

void UIPrefabLoaderAsync::OnEnable() {
    if (HasInstance()) return;
    // An earlier load may still be running if only the component was switched off, and two of them
    // would make the part twice.
    StopAllRoutines();
    StartRoutine(Load());
}

// Ends when the object is switched off, but not with this component alone.
Routine UIPrefabLoaderAsync::Load() {
    using namespace Kestrom;
    const Ref<PooledAsset> loaded = PrefabPool::Instance().Load(prefab);
    if (loaded->KeepWaiting()) co_await loaded;
    if (auto* found = loaded->GetAsset<SceneObject>()) Take(PrefabPool::Instance().Instantiate(found, transform));
}

void UIPrefabLoaderSync::OnEnable() {
    if (HasInstance() || !prefab) return;
    // Each copy would contain this loader again and make a further copy, without end.
    if (transform->IsChildOf(*prefab->transform)) throw std::runtime_error("prefab is what this stands in");
    Take(Instantiate(prefab, transform));
}

// The stored form holds plain values instead of element objects, so the list is flattened into
// `authored` here. `AfterRestore` builds a new list from it and leaves it empty.
void NodePrefabList::BeforeStore() {
    authored.clear();
    for (const Ref<NodePrefabElement>& element : nodeList->items) authored.push_back({element->prefab});
}

void NodePrefabList::AfterRestore() {
    nodeList = New<List>();
    for (const Authored& element : std::exchange(authored, {})) nodeList->Add(New<NodePrefabElement>(element.prefab.Get()));
}

} // namespace Client
