#pragma once

#include "builder/bakes/Bake.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/modules/clusters/ClusterData.h"

// Things below a root as the builder would cut them, without a build.
inline Engine::Ref<SrpEngine::Cluster::ClusterData> BakeClusters(const Engine::Ref<Engine::SceneObject>& root) {
    using namespace Engine;
    const std::array roots = {root};
    Builder::ObjectNotes notes;
    std::vector<Ref<Object>> levels;
    const auto load = [](Object& object, const std::string&) { return Ref<Object>(&object); };
    const auto refer = [](std::string_view, const Type&) { return Ref<Object>(Shader::Find("VukStandard_Cluster")); };
    Builder::Mistakes mistakes;
    Ref<SrpEngine::Cluster::ClusterData> data;
    Builder::BakeClusters(Builder::Authored::Make("scene", {{"root", root->name}}, mistakes),
                          {"Scene", "", roots, load, notes, levels, {}, &RenderSettings::Active(), refer}, &data);
    data->textAsset->SetBytes(std::as_bytes(std::span(notes.data[data->textAsset.Get()])));
    data->Enable();
    return data;
}
