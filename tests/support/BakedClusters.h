/*
 * Runs the builder's cluster step inside the test program: objects are loaded as themselves, every
 * reference resolves to one cluster shader, and the outcome lands in a new component, which is
 * returned.
 */
#pragma once

#include "builder/bakes/Bake.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/modules/clusters/ClusterData.h"
#include "render/modules/clusters/SRPCluster.h"

// Clusters of the things below a root, as the builder would cut them, without a build.
inline SrpEngine::Cluster::SRPCluster& BakeClusters(const Engine::Ref<Engine::SceneObject>& root) {
    using namespace Engine;
    auto& clusters = *SceneObject::Make("Clusters")->AddComponent<SrpEngine::Cluster::SRPCluster>();
    // The component's own object is a root too, beside the one whose things are cut.
    const std::array roots = {root, Ref<SceneObject>(clusters.sceneObject)};
    Builder::ObjectNotes notes;
    std::vector<Ref<Object>> levels;
    const auto load = [](Object& object, const std::string&) { return Ref<Object>(&object); };
    const auto refer = [](const std::string&, const Builder::Authored&, const Type&) {
        return Ref<Object>(Shader::Find("VukStandard_Cluster"));
    };
    Builder::Mistakes mistakes;
    Builder::BakeClusters(Builder::Authored::Make("scene", {{"root", root->name}}, mistakes),
                          {"Scene", "", roots, load, notes, levels, {}, &RenderSettings::Active(), refer}, &clusters.clusterData);
    SrpEngine::Cluster::ClusterData& data = *clusters.clusterData;
    // The step leaves the baked bytes in the notes, under their text asset, so they are put into
    // it by hand before the data is enabled.
    data.textAsset->SetBytes(std::as_bytes(std::span(notes.data[data.textAsset.Get()])));
    data.Enable();
    return clusters;
}
