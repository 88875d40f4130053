#pragma once

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <vector>

namespace Client {

// Takes a row or page out of those that wait for their next use. Null if there is none for that template: each has its own, but those whose
// authors gave them the same `kind` share theirs.
template <class T, class K> Ref<T> TakeSpare(std::vector<Ref<T>>& spare, const T& from, K T::*kind) {
    std::erase_if(spare, [kind](const Ref<T>& one) {
        const bool isUseless = one && (*one).*kind == K() && one->madeFrom.Address() && !one->madeFrom; // as its template is gone
        if (isUseless) Destroy(one->sceneObject);
        return isUseless;
    });
    const auto found = std::ranges::find_if(
        spare, [&](const Ref<T>& one) { return one && (*one).*kind == from.*kind && (from.*kind != K() || one->madeFrom == &from); });
    if (found == spare.end()) return nullptr;
    Ref<T> one = std::move(*found);
    spare.erase(found);
    return one;
}

} // namespace Client
