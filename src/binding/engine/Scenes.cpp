/*
 * Lets scripts inspect scenes, load and unload them, and follow loads that run in the background.
 * The async functions of SceneManager hand a script an AsyncOperation, whose table then offers the
 * progress to poll.
 */
#include "binding/Table.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"

namespace Client {

static void Bind(ClassTable<Scene>& type) {
    // The hash is the handle itself, while Equals uses the scene's own comparison. Scenes that
    // compare equal must therefore have equal handles, or script collections keyed by scene would
    // miss entries.
    type.Function("IsValid", &Scene::IsValid)
        .Function("GetRootSceneObjects", &Scene::GetRootSceneObjects)
        .Function("GetHashCode", [](Scene& scene) { return scene.handle; })
        .Function("Equals", [](Scene& scene, const Scene& other) { return scene == other; })
        .Constructor<>()
        .ReadOnly("handle", &Scene::handle)
        .ReadOnly("path", &Scene::GetPath)
        .Variable("name", &Scene::GetName, &Scene::SetName);
}
EXPOSE(ClassTable, Scene, "Engine.SceneManagement.Scene")

static void Bind(ClassTable<SceneManager>& type) {
    // A member pointer carries no default arguments, so the short forms are lambdas that leave the
    // mode to SceneManager. The forms with a mode name their signature in angle brackets, which
    // picks one overload out of several; a bare &SceneManager::LoadScene would be ambiguous.
    type.Function("GetActiveScene", &SceneManager::GetActiveScene)
        .Function("SetActiveScene", &SceneManager::SetActiveScene)
        .Function("GetSceneByName", &SceneManager::GetSceneByName)
        .Function("LoadScene", [](int number) { SceneManager::LoadScene(number); })
        .Function("LoadScene", [](const std::string& name) { SceneManager::LoadScene(name); })
        .Function<void(int, LoadSceneMode)>("LoadScene", &SceneManager::LoadScene)
        .Function<void(const std::string&, LoadSceneMode)>("LoadScene", &SceneManager::LoadScene)
        .Function("LoadSceneAsync", [](int number) { return SceneManager::LoadSceneAsync(number); })
        .Function("LoadSceneAsync", [](const std::string& name) { return SceneManager::LoadSceneAsync(name); })
        .Function<Ref<AsyncOperation>(int, LoadSceneMode)>("LoadSceneAsync", &SceneManager::LoadSceneAsync)
        .Function<Ref<AsyncOperation>(const std::string&, LoadSceneMode)>("LoadSceneAsync", &SceneManager::LoadSceneAsync)
        .Function("UnloadSceneAsync", &SceneManager::UnloadSceneAsync)
        .Constructor<>();
}
EXPOSE(ClassTable, SceneManager, "Engine.SceneManagement.SceneManager")

EXPOSE_ENUM("Engine.SceneManagement.LoadSceneMode", LoadSceneMode)

static void Bind(ClassTable<AsyncOperation>& type) {
    // Scripts may change the priority, but completion and progress are only reported to them.
    type.Constructor<>()
        .ReadOnly("isDone", &AsyncOperation::isDone)
        .ReadOnly("progress", &AsyncOperation::progress)
        .Variable("priority", &AsyncOperation::priority);
}
EXPOSE(ClassTable, AsyncOperation)

} // namespace Client
