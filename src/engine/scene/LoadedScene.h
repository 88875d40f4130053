#pragma once

#include "engine/scene/SceneObject.h"

#include <memory>

namespace Engine {

// What the handle `Scene` stands for.
struct LoadedScene {
    Scene handle;
    std::string name, path;
    SiblingList roots;
    Ref<Object> settings;
    bool isClosing = false; // what comes into it now never wakes

    void Wake(const std::vector<Ref<SceneObject>>& objects); // as its roots, in this order
    void TakeOver(SceneObject& root);                        // from another scene

    static LoadedScene* Find(Scene scene);                      // null if it is not loaded
    static LoadedScene& Active();                               // there always is one
    static LoadedScene& Kept();                                 // survives replacing loads
    static std::span<const std::unique_ptr<LoadedScene>> All(); // in load order, "Kept" last
};

} // namespace Engine
