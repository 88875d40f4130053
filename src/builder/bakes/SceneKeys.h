#pragma once

#include "builder/bakes/Bake.h"
#include "render/modules/SRPSceneData.h"

namespace Builder {

// The numbers by which a scene's data refer to its objects. They are the same for all bakes of a scene.
class SceneKeys {
public:
    // Groups of objects below a root, in the order of their keys.
    enum Group { Models, Animations, Effects, Waters };
    static constexpr std::array<std::string_view, 4> roots = {"Main/Models", "Main/Animation", "Main/Effects", "Main/Waters"};

    explicit SceneKeys(const FinishedScene& scene);

    const std::vector<const SceneObject*>& In(Group group) const { return objects[group]; }
    static int KeyOf(Group group, size_t place) { return (group << SrpEngine::Modules::SRPSceneData::groupBit) + static_cast<int>(place); }
    Ref<SrpEngine::Modules::SRPSceneData> MakeData() const;

private:
    std::array<const Transform*, roots.size()> found; // null for those that the scene lacks
    std::array<std::vector<const SceneObject*>, roots.size()> objects;
};

} // namespace Builder
