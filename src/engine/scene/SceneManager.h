#pragma once

#include "engine/object/Delegate.h"
#include "engine/scene/Scene.h"

namespace Engine {

class AsyncOperation;

enum class LoadSceneMode { Single = 0, Additive = 1 };
ENGINE_ENUM(LoadSceneMode, Single, Additive)

struct SceneManager {
    static Scene GetActiveScene();
    static bool SetActiveScene(Scene scene);
    static Scene GetSceneByName(std::string_view name);

    // Additive loads happen inside the call, replacing ones when the next frame begins; asynchronous ones in a later frame.
    static void LoadScene(const std::string& name, LoadSceneMode mode = LoadSceneMode::Single);
    static void LoadScene(int number, LoadSceneMode mode = LoadSceneMode::Single);
    static Ref<AsyncOperation> LoadSceneAsync(const std::string& name, LoadSceneMode mode = LoadSceneMode::Single);
    static Ref<AsyncOperation> LoadSceneAsync(int number, LoadSceneMode mode = LoadSceneMode::Single);
    static void CancelLoads();                                // those that wait end without a scene
    static Ref<AsyncOperation> UnloadSceneAsync(Scene scene); // at the end of the frame. Null for the last scene, which must stay
    static void UnloadForNext();                              // at the end of the frame, all that a load would replace
    static void Keep(Object& object);                         // as `SurviveSceneLoads`, but only until `EndKept`
    static void EndKept();
    static void UnloadAll(); // inside the call, what survives loads last: for the end of the process

    static Delegate<void(Scene, LoadSceneMode)> sceneLoaded;
    static Delegate<void(Scene)> sceneUnloaded;
    static Delegate<void(Scene, Scene)> activeSceneChanged; // old, new

    // The render settings of the active scene; null at first if it did not come from content. Graphics knows their type.
    static Ref<Object>& ActiveSettings();

    // Where scenes come from. `content/` fills this in; tests may, too.
    struct Source {
        struct Content {
            std::vector<Ref<SceneObject>> roots; // asleep: in no scene
            Ref<Object> settings;
        };
        // A scene that has been read. Its objects are made once those of the scene that it replaces are gone.
        struct Read {
            std::string path; // empty: there is none, which is logged there
            std::function<Content()> make;
        };
        virtual ~Source() = default;
        // The name or path of one of the build's own scenes; "" if there is none of that number.
        virtual std::string NameOf(int number) = 0;
        virtual Read Open(const std::string& name) = 0;
        // Reads on other threads; `Open` takes over what is there once this operation is done.
        virtual Ref<AsyncOperation> Prepare(const std::string& name) = 0;
    };
    static void SetSource(Source* source);

    // Steps of a frame: the first one at its beginning, the other at its end.
    static void LoadWaiting();
    static void UnloadWaiting();
};

} // namespace Engine
