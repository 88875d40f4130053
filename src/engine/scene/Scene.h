#pragma once

#include "engine/object/Delegate.h"

#include <string>
#include <vector>

namespace Engine {

class AsyncOperation;
class SceneObject;

enum class LoadSceneMode { Single = 0, Additive = 1 };

// A handle; 0 = none.
struct Scene {
    int handle = 0;

    const std::string& GetName() const;
    const std::string& GetPath() const;
    bool IsValid() const;
    std::vector<Ref<SceneObject>> GetRootSceneObjects() const;
    bool operator==(const Scene&) const = default;
};

struct SceneManager {
    static Scene GetActiveScene();
    static bool SetActiveScene(Scene scene);
    static Scene GetSceneByName(std::string_view name);
    static Scene CreateScene(std::string name);  // empty, loaded beside the others

    // Additive loads happen inside the call, replacing ones when the next frame begins; asynchronous ones in a later frame.
    static void LoadScene(const std::string& name, LoadSceneMode mode = LoadSceneMode::Single);
    static void LoadScene(int number, LoadSceneMode mode = LoadSceneMode::Single);
    static Ref<AsyncOperation> LoadSceneAsync(const std::string& name, LoadSceneMode mode = LoadSceneMode::Single);
    static Ref<AsyncOperation> UnloadSceneAsync(Scene scene);

    static Delegate<void(Scene, LoadSceneMode)> sceneLoaded;
    static Delegate<void(Scene)> sceneUnloaded;
    static Delegate<void(Scene, Scene)> activeSceneChanged;  // old, new

    // Where scenes come from. `content/` fills this in; tests may, too.
    struct Source {
        struct Content {
            std::string path;
            std::vector<Ref<SceneObject>> roots;  // templates until they are woken
            Ref<Object> settings;                 // the scene's render settings, applied when it becomes active
        };
        virtual ~Source() = default;
        // The name or path of one of the build's own scenes; "" if there is none of that number.
        virtual std::string NameOf(int number) = 0;
        // Reads a scene. An empty path means that there is none, which is logged there.
        virtual Content Read(const std::string& name) = 0;
        // Reads on other threads; `Read` then gives what `isDone` of this operation promises.
        virtual Ref<AsyncOperation> Prepare(const std::string& name) = 0;
    };
    static void SetSource(Source* source);
};

}  // namespace Engine
