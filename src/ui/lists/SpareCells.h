#pragma once

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <vector>

namespace Client {

// Rows or pages that wait out of sight for their next use: takes one. Null if there is none for that template: each has its own, but those
// whose authors gave them the same `kind` share theirs.
template <class T, class K> Ref<T> TakeSpare(std::vector<Ref<T>>& spare, const T& from, K T::*kind) {
    const auto found = std::ranges::find_if(
        spare, [&](const Ref<T>& one) { return one && (*one).*kind == from.*kind && (from.*kind != K() || one->madeFrom == &from); });
    if (found == spare.end()) return nullptr;
    Ref<T> one = std::move(*found);
    spare.erase(found);
    return one;
}

// Destroys those whose template is gone, as nothing would take them.
template <class T, class K> void DestroyOrphans(std::vector<Ref<T>>& spare, K T::*kind) {
    std::erase_if(spare, [kind](const Ref<T>& one) {
        const bool isOrphan = one && (*one).*kind == K() && one->madeFrom.Address() && !one->madeFrom;
        if (isOrphan) Destroy(one->sceneObject);
        return isOrphan;
    });
}

} // namespace Client
