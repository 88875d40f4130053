/*
 * Each Leaving stands on one shared list for as long as it lives, and Includes searches that list.
 * An entry whose object has been destroyed in the meantime matches nothing.
 */
#include "engine/ui/events/Leaving.h"

#include "engine/object/ForGood.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine::EventSystems {

static auto& all = ForGood<std::vector<const Leaving*>>();

Leaving::Leaving(const SceneObject& object) : object(&object) { all.push_back(this); }
Leaving::~Leaving() { std::erase(all, this); }

bool Leaving::Includes(const SceneObject& object) {
    return std::ranges::any_of(all,
                               [&](const Leaving* one) { return one->object && object.transform->IsChildOf(*one->object->transform); });
}

} // namespace Engine::EventSystems
