#include "builder/bakes/Bake.h"

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/Transform.h"
#include "render/modules/SRPSceneData.h"

#include <algorithm>

namespace Builder {

const Bake* Bake::Find(std::string_view name) {
    static const Bake all[] = {
        // in the order in which they run
        {"Lightmaps", ValueTypeOf<std::vector<LightmapData>>(), &BakeLightmaps},
        {"SceneData", ValueTypeOf<Ref<SrpEngine::Modules::SRPSceneData>>(), &BakeSceneData},
        {"NavMesh", ValueTypeOf<Ref<Object>>(), &BakeNavMesh},
    };
    const auto found = std::ranges::find(all, name, &Bake::name);
    return found == std::end(all) ? nullptr : found;
}

const AssetBake* AssetBake::Find(std::string_view name) {
    static constexpr AssetBake all[] = {
        {"Atlas", &BakeAtlas},
        {"Grid", &BakeGrid},
        {"Emoji", &BakeEmoji},
    };
    const auto found = std::ranges::find(all, name, &AssetBake::name);
    return found == std::end(all) ? nullptr : found;
}

std::vector<SceneObject*> FinishedScene::FindActive() const {
    std::vector<SceneObject*> found;
    const auto visit = [&](const auto& self, const Ref<SceneObject>& object) -> void {
        if (!object->IsActiveSelf()) return;
        found.push_back(object.Get());
        for (const Ref<SceneObject>& child : object->Children()) self(self, child);
    };
    for (const Ref<SceneObject>& root : roots) visit(visit, root);
    return found;
}

Transform* FinishedScene::Find(std::string_view path) const {
    const size_t end = std::min(path.find('/'), path.size());
    for (const Ref<SceneObject>& root : roots) {
        if (root->name != path.substr(0, end)) continue;
        if (Transform* found = end == path.size() ? root->transform : root->transform->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

} // namespace Builder
