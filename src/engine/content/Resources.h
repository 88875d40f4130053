#pragma once

#include "engine/content/AssetBundle.h"

namespace Engine {

// What is there without opening a bundle: the build's own scenes, the client's content and each project's folder `Resources`.
struct Resources {
    static bool Open(const std::string& path); // the file `resources`, before the first scene
    static AssetBundle& Bundle();              // of that file; raises before it is open

    // Loads by the path below `Resources`, in any case and without extension: "ui/Loading".
    static Ref<Object> Load(std::string_view path, const Type& type = Object::StaticType());
    template <class T> static Ref<T> Load(std::string_view path) { return static_cast<T*>(Load(path, T::StaticType()).Get()); }
    static std::string WhyMissing(std::string_view path, const Type& type); // for whoever has found nothing

    static Ref<Object> LoadNamed(std::string_view name, const Type& type); // by the name that the asset itself states, as shaders do

    static std::vector<Object*> FindObjectsOfTypeAll(const Type& type); // every live one, assets and templates included; oldest first
    static void UnloadAsset(Object* asset);                             // its bundle loads it afresh when asked again

    // Frees all assets that only their bundles still hold, at the end of the frame. Returns a finished operation.
    static Ref<AsyncOperation> UnloadUnusedAssets();
    static void Sweep(); // in every frame, after destroyed objects are gone
};

} // namespace Engine
