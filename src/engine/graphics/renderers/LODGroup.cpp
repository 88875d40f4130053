/*
 * Chooses a level of detail for each enabled group by how tall it appears in the view. `SelectAll`
 * works out that height and the level, and `Select` hides the renderers of the other levels, but
 * only if the choice has changed.
 */
#include "engine/graphics/renderers/LODGroup.h"

#include "engine/graphics/pipeline/QualitySettings.h"

#include <algorithm>

namespace Engine {

void LODLevel::Describe(TypeBuilder<LODLevel>& type) { type.Field("height", &LODLevel::height).Field("renderers", &LODLevel::renderers); }

ENGINE_DESCRIBE(LODGroup) { type.Field("size", &LODGroup::size).Field("levels", &LODGroup::levels); }

static std::vector<LODGroup*> enabledGroups;

void LODGroup::OnEnable() { enabledGroups.push_back(this); }

void LODGroup::OnDisable() {
    std::erase(enabledGroups, this);
    Select(All);
}

void LODGroup::Select(int level) {
    if (std::exchange(selected, level) == level) return;
    const auto hide = [](const LODLevel& level, bool isHidden) {
        for (const Ref<Renderer>& renderer : level.renderers)
            if (renderer) renderer->isHiddenByLevel = isHidden;
    };
    // Hiding comes before showing, so a renderer listed in several levels stays visible if the
    // chosen one has it.
    for (const LODLevel& one : levels) hide(one, level != All);
    if (level >= 0) hide(levels[static_cast<size_t>(level)], false);
}

void LODGroup::SelectAll(const Vector3& eye, float viewHeight, bool isOrthographic) {
    const QualityLevel& quality = QualitySettings::Current();
    for (LODGroup* group : enabledGroups) {
        const float distance = isOrthographic ? 1 : Maths::Distance(eye, group->transform->GetPosition());
        // With size 2, bias 1, distance 10 and view height 1 this is 0.2: a level from 0.5 is
        // passed over, one from 0.1 is taken.
        const float height = group->size * quality.lodBias / (distance * viewHeight);
        const auto level = std::ranges::find_if(group->levels, [&](const LODLevel& level) { return height >= level.height; });
        const int last = static_cast<int>(group->levels.size()) - 1;
        const bool isFound = level != group->levels.end();
        // A maximum of 1 turns level 0 into 1, but never beyond the group's last level.
        group->Select(isFound ? std::min(std::max(static_cast<int>(level - group->levels.begin()), quality.maximumLODLevel), last) : None);
    }
}

} // namespace Engine
