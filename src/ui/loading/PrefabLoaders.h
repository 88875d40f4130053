#pragma once

#include "assets/AssetID.h"
#include "engine/object/Actions.h"
#include "engine/object/List.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/ScriptableObject.h"

// Parts of screens that are authored as templates of their own.

namespace Client {

// Makes its part below itself when it is first enabled.
class UIPrefabLoader : public ScriptBehaviour {
    ENGINE_TYPE(UIPrefabLoader, ScriptBehaviour)

public:
    // Calls back with the part: at once if it is there. Only the last callback counts.
    void Wait(const Sys::Action<SceneObject*>& wait);

protected:
    UIPrefabLoader() = default;
    bool HasInstance() const { return static_cast<bool>(instance); }
    void Take(Ref<SceneObject> made);

private:
    Ref<SceneObject> instance;
    Sys::Action<SceneObject*> waitLoad;
};

// Loads its template when it is first enabled.
class UIPrefabLoaderAsync : public UIPrefabLoader {
    ENGINE_TYPE(UIPrefabLoaderAsync, UIPrefabLoader)

public:
    Kestrom::AssetID prefab;

private:
    void OnEnable() override;
    Routine Load();
};

class UIPrefabLoaderSync : public UIPrefabLoader {
    ENGINE_TYPE(UIPrefabLoaderSync, UIPrefabLoader)

public:
    Ref<SceneObject> prefab;

private:
    void OnEnable() override;
};

// These hold what scripts and tools ask for.

class UIPrefabPanel : public ScriptBehaviour {
    ENGINE_TYPE(UIPrefabPanel, ScriptBehaviour)

public:
    Ref<SceneObject> panel;
};

class NodePrefabElement : public Sys::Object {
    ENGINE_TYPE(NodePrefabElement, Sys::Object)

public:
    Ref<SceneObject> prefab;

    explicit NodePrefabElement(SceneObject* prefab = nullptr) : prefab(prefab) {}
};

class NodePrefabList : public ScriptBehaviour {
    ENGINE_TYPE(NodePrefabList, ScriptBehaviour)

public:
    using List = Sys::List<Ref<NodePrefabElement>>;

    Ref<List> nodeList = New<List>();
    Ref<SceneObject> nodeRoot;

private:
    struct Authored {
        Ref<SceneObject> prefab;
        static void Describe(TypeBuilder<Authored>& type);
    };
    std::vector<Authored> authored;

    void BeforeStore();
    void AfterRestore();
};

class UIBundleDependChecker : public ScriptableObject {
    ENGINE_TYPE(UIBundleDependChecker, ScriptableObject)

public:
    struct UIDependItem {
        std::string prefabFloder, atlasFloder;
        static void Describe(TypeBuilder<UIDependItem>& type);
    };
    std::vector<UIDependItem> list;
};

} // namespace Client
