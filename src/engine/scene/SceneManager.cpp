/*
 * Holds the list of loaded scenes and changes it mostly at two points of a frame. Requests wait in
 * `loads` and `unloads` until `LoadWaiting` and `UnloadWaiting` work them off; additive
 * `LoadScene` calls and `UnloadAll` act at once. Loads end up in `Load`, which opens the source,
 * ends the old scenes if it replaces them, then makes the new objects, wakes them and raises the
 * events. What is to outlive a replacing load moves to the scene "Kept".
 */
#include "engine/scene/SceneManager.h"

#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/LoadedScene.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine {

Delegate<void(Scene, LoadSceneMode)> SceneManager::sceneLoaded;
Delegate<void(Scene)> SceneManager::sceneUnloaded;
Delegate<void(Scene, Scene)> SceneManager::activeSceneChanged;

namespace {

std::vector<std::unique_ptr<LoadedScene>> scenes; // in load order, "Kept" last
Scene active, kept;
std::vector<WeakRef<SceneObject>> lasting; // those in "Kept" that outlive `EndKept`
SceneManager::Source* source = nullptr;

// An asynchronous load, or a replacing one that waits for the next frame.
struct Request {
    std::string name;
    LoadSceneMode mode;
    Ref<AsyncOperation> operation; // null for `LoadScene`
    // What `Source::Prepare` gave; while it is set and not done, the request stays in the queue.
    Ref<AsyncOperation> prepared;
    bool isCancelled = false;
};
std::vector<Request> loads;

struct Unload {
    Scene scene;
    Ref<AsyncOperation> operation;
};
std::vector<Unload> unloads;

LoadedScene& Add(std::string name, std::string path) {
    // Handles count up from 1, so 0 stays free for "none" and the handle of an unloaded scene does
    // not come to mean a later one.
    static int lastHandle = 0;
    auto loaded = std::make_unique<LoadedScene>();
    loaded->handle = {++lastHandle};
    loaded->name = std::move(name);
    loaded->path = std::move(path);
    // New scenes go in front of "Kept". When "Kept" itself is made, `kept` does not lead to a
    // scene yet, so it lands at the end.
    const auto end = scenes.end() - (LoadedScene::Find(kept) ? 1 : 0);
    return **scenes.insert(end, std::move(loaded));
}

// Returns "Main" for "scenes/Main.scene".
std::string NameOf(std::string_view path) {
    // Without a slash `rfind` gives `npos`, and adding 1 wraps it to 0, so the whole path is the
    // file. Only the last dot counts: "a.b.scene" becomes "a.b".
    const std::string_view file = path.substr(path.rfind('/') + 1);
    return std::string(file.substr(0, file.rfind('.')));
}

void DestroyRoots(LoadedScene& scene) {
    // Set first, as roots of a closing scene count as inactive: what callbacks put in here
    // meanwhile is not switched on.
    scene.isClosing = true;
    while (scene.roots.Count()) Objects::End(scene.roots.At(0));
}

void Forget(Scene scene) {
    // Erased before the event, so listeners get a handle that is no longer valid and has no name.
    std::erase_if(scenes, [&](const auto& loaded) { return loaded->handle == scene; });
    Raise(SceneManager::sceneUnloaded, scene);
}

// Unloads everything outside of "Kept" before anything of the new scene exists.
LoadedScene& ReplaceAll(const std::string& path) {
    // Handles are collected first because callbacks during the destruction may add to `scenes`,
    // which would upset a loop over it.
    std::vector<Scene> old;
    for (const auto& loaded : scenes) {
        if (loaded->handle == kept) continue;
        loaded->isClosing = true;
        old.push_back(loaded->handle);
    }
    for (Scene scene : old) DestroyRoots(*LoadedScene::Find(scene));
    LoadedScene& fresh = Add(NameOf(path), path);
    // Before `sceneUnloaded` is raised, so that objects which its listeners make land in the new
    // scene.
    active = fresh.handle;
    for (Scene scene : old) Forget(scene);
    DestroyRequested(); // look-ups skip what waits for its end, so nobody has told it what is gone
    Objects::Sweep();
    return fresh;
}

// `earlier` are the requests queued before this one that still wait for their preparation.
void Load(const std::string& name, LoadSceneMode mode, std::span<Request> earlier = {}) {
    if (!source) return Debug::LogError("[SceneManager]LoadScene, " + name + ", there is nothing to load scenes from");
    // Opened before anything is destroyed: if the name leads nowhere, the old scenes stay as they
    // are.
    const SceneManager::Source::Read read = source->Open(name);
    if (read.path.empty()) return;
    const Scene old = active;
    const bool replaces = mode == LoadSceneMode::Single;
    // Must come before the first callback runs, as `earlier` points into `loads`, whose entries
    // may move when a callback asks for another load.
    if (replaces)
        for (Request& request : earlier) request.isCancelled = true; // it would have been replaced, too
    LoadedScene& scene = replaces ? ReplaceAll(read.path) : Add(NameOf(read.path), read.path);
    SceneManager::Source::Content content = read.make();
    scene.settings = std::move(content.settings);
    if (replaces) Time::LevelLoaded();
    scene.Wake(content.roots);
    // Raised after `Wake`, so that listeners find the new objects in their scene.
    if (replaces) Raise(SceneManager::activeSceneChanged, old, scene.handle);
    Raise(SceneManager::sceneLoaded, scene.handle, mode);
}

std::string NameOfNumber(int number) {
    std::string name = source ? source->NameOf(number) : "";
    if (name.empty()) Debug::LogError("[SceneManager]LoadScene, there is no scene " + std::to_string(number));
    return name;
}

bool CanUnload(Scene scene) {
    // Some scene has to remain that is neither "Kept" nor waiting to be unloaded. With A and B
    // loaded, A may go because B stays; a request for B in the same frame is then refused, as A is
    // in `unloads`.
    const auto stays = [&](const auto& loaded) {
        return loaded->handle != kept && loaded->handle != scene &&
               std::ranges::find(unloads, loaded->handle, &Unload::scene) == unloads.end();
    };
    return scene != kept && scene.IsValid() && std::ranges::any_of(scenes, stays);
}

} // namespace

LoadedScene* LoadedScene::Find(Scene scene) {
    const auto found = std::ranges::find(scenes, scene, [](const auto& loaded) { return loaded->handle; });
    return found == scenes.end() ? nullptr : found->get();
}

// Does not fail: without an active scene it takes the first one in load order that stays, or else
// adds an empty one without a name. As that can change `scenes`, do not call it from a loop over
// them.
LoadedScene& LoadedScene::Active() {
    if (LoadedScene* loaded = Find(active)) return *loaded;
    const auto found = std::ranges::find_if(scenes, [](const auto& loaded) { return loaded->handle != kept && !loaded->isClosing; });
    LoadedScene& next = found == scenes.end() ? Add("", "") : **found;
    active = next.handle;
    return next;
}

// Made on first use. After `UnloadAll` the old handle finds nothing, so the next call makes a new
// one.
LoadedScene& LoadedScene::Kept() {
    if (LoadedScene* loaded = Find(kept)) return *loaded;
    LoadedScene& made = Add("Kept", "");
    kept = made.handle;
    return made;
}

std::span<const std::unique_ptr<LoadedScene>> LoadedScene::All() { return scenes; }

void LoadedScene::TakeOver(SceneObject& root) {
    // `Leave` has to come before `Join`, which overwrites the parent and scene by which the old
    // list of siblings is found.
    root.Leave();
    root.Join(nullptr, handle);
    ++SceneObject::orderVersion;
    root.ApplyActivity();
}

void LoadedScene::Wake(const std::vector<Ref<SceneObject>>& objects) {
    // The objects join before the first one wakes, so that its callbacks can already find the
    // others.
    for (const Ref<SceneObject>& object : objects) object->Join(nullptr, handle);
    SceneObject::Wake(objects);
}

void SceneManager::SetSource(Source* newSource) { source = newSource; }
Scene SceneManager::GetActiveScene() { return LoadedScene::Active().handle; }
Ref<Object>& SceneManager::ActiveSettings() { return LoadedScene::Active().settings; }

bool SceneManager::SetActiveScene(Scene scene) {
    const LoadedScene* loaded = LoadedScene::Find(scene);
    if (!loaded || loaded->isClosing || scene == kept) return false;
    // Changed before the event, so listeners already see the new scene. Choosing the one that is
    // active counts as success but raises nothing.
    const Scene old = std::exchange(active, scene);
    if (old != scene) Raise(activeSceneChanged, old, scene);
    return true;
}

// Ignores case, as names of assets are in lower case. Skips scenes that are about to go, as another one of that name may be loading.
Scene SceneManager::GetSceneByName(std::string_view name) {
    const auto isIt = [wanted = ToLower(name)](const auto& loaded) {
        return ToLower(loaded->name) == wanted && std::ranges::find(unloads, loaded->handle, &Unload::scene) == unloads.end();
    };
    const auto found = std::ranges::find_if(scenes, isIt);
    return found == scenes.end() ? Scene() : (*found)->handle;
}

void SceneManager::LoadScene(const std::string& name, LoadSceneMode mode) {
    if (mode == LoadSceneMode::Additive) return Load(name, mode);
    // Requests of `LoadScene` are told by their missing operation; asynchronous loads stay in the
    // queue.
    for (Request& request : loads) request.isCancelled |= !request.operation; // of several the last counts
    loads.push_back({name, mode, nullptr, nullptr});
}

void SceneManager::LoadScene(int number, LoadSceneMode mode) {
    if (const std::string name = NameOfNumber(number); !name.empty()) LoadScene(name, mode);
}

Ref<AsyncOperation> SceneManager::LoadSceneAsync(const std::string& name, LoadSceneMode mode) {
    const Ref<AsyncOperation> operation = New<AsyncOperation>();
    // Without a source the request does not wait, and `Load` logs the lack in the next
    // `LoadWaiting`.
    loads.push_back({name, mode, operation, source ? source->Prepare(name) : nullptr});
    return operation;
}

Ref<AsyncOperation> SceneManager::LoadSceneAsync(int number, LoadSceneMode mode) {
    const std::string name = NameOfNumber(number);
    return name.empty() ? nullptr : LoadSceneAsync(name, mode);
}

void SceneManager::LoadWaiting() {
    const size_t count = loads.size(); // those that callbacks add wait for the next frame
    // Counts the requests that stay; it hides the scene handle of the same name. They move to the
    // front as the loop goes: if of A, B and C only B is ready, A and C end up at 0 and 1, and one
    // entry is erased at the end.
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i) {
        // A copy, as callbacks during the load may add to `loads` and so move its entries.
        const Request request = loads[i];
        if (!request.isCancelled && request.prepared && !request.prepared->isDone) {
            request.operation->progress = request.prepared->progress;
            loads[kept++] = request;
            continue;
        }
        if (!request.isCancelled)
            Debug::Guard("SceneManager", "LoadScene, " + request.name, [&] { //
                Load(request.name, request.mode, std::span(loads).first(kept));
            });
        // Also set for a cancelled load or one whose scene was not found, so that whoever waits
        // for it can go on.
        if (request.operation) request.operation->progress = 1, request.operation->isDone = true;
    }
    loads.erase(loads.begin() + static_cast<ptrdiff_t>(kept), loads.begin() + static_cast<ptrdiff_t>(count));
}

void SceneManager::CancelLoads() {
    // Only marks them: their operations are still to be finished by `LoadWaiting`, and erasing
    // here would shift the entries under it if a callback calls this.
    for (Request& request : loads) request.isCancelled = true;
}

Ref<AsyncOperation> SceneManager::UnloadSceneAsync(Scene scene) {
    if (!CanUnload(scene)) {
        Debug::LogError("[SceneManager]UnloadScene, \"" + scene.GetName() + "\" is not loaded, or the last one");
        return nullptr;
    }
    return unloads.emplace_back(scene, New<AsyncOperation>()).operation;
}

// Does not ask `CanUnload`, so "Kept" alone may remain; `LoadedScene::Active` then adds an empty
// scene.
void SceneManager::UnloadForNext() {
    for (const auto& loaded : scenes)
        if (loaded->handle != kept) unloads.emplace_back(loaded->handle, New<AsyncOperation>());
}

// Also what has come loose from others there, such as a horse whose rider is kept.
void SceneManager::EndKept() {
    // `lasting` names the roots as they were when `SurviveSceneLoads` was called, so a child that
    // has since been detached from one ends here.
    for (const Ref<SceneObject>& root : kept.GetRootSceneObjects())
        if (std::ranges::none_of(lasting, [&](const auto& one) { return one == root.Get(); })) DestroyNow(root.Get());
}

void SceneManager::UnloadWaiting() {
    // Emptied first, so that what callbacks want unloaded waits for the next call.
    const std::vector<Unload> now = std::exchange(unloads, {});
    // Marked before the first one ends, so that the search for a new active scene passes them
    // over. If A and B go and C stays, the end of A makes C active, not B.
    for (const Unload& unload : now)
        if (LoadedScene* loaded = LoadedScene::Find(unload.scene)) loaded->isClosing = true;
    for (const Unload& unload : now) {
        // May be gone already, if it was queued twice or a load has replaced it; the operation is
        // finished all the same.
        if (LoadedScene* loaded = LoadedScene::Find(unload.scene)) {
            DestroyRoots(*loaded);
            const bool wasActive = unload.scene == active;
            if (wasActive) active = {}; // the next one that stays
            Forget(unload.scene);
            if (wasActive) Raise(activeSceneChanged, unload.scene, GetActiveScene());
        }
        unload.operation->progress = 1, unload.operation->isDone = true;
    }
}

void SceneManager::UnloadAll() {
    loads.clear();
    for (const auto& loaded : scenes) loaded->isClosing = true;
    while (!scenes.empty()) {
        DestroyRoots(*scenes.front());
        Forget(scenes.front()->handle);
    }
    active = {};
    lasting.clear();
}

// Null if it is in no scene.
static SceneObject* RootOf(Object& object) {
    const auto* component = Cast<Component>(&object);
    const SceneObject* inside = component ? component->sceneObject : Cast<SceneObject>(&object);
    SceneObject* root = inside ? inside->transform->GetRoot()->sceneObject : nullptr;
    return root && root->GetScene().IsValid() ? root : nullptr;
}

void SceneManager::Keep(Object& object) {
    // Moves the whole tree from its root down, not just the given object.
    if (SceneObject* root = RootOf(object)) LoadedScene::Kept().TakeOver(*root);
}

void SurviveSceneLoads(Object& object) {
    SceneManager::Keep(object);
    std::erase(lasting, nullptr); // those that are gone
    if (SceneObject* root = RootOf(object)) lasting.push_back(root);
}

} // namespace Engine
