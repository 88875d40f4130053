#pragma once

#include "builder/textassets/ValueReader.h"
#include "engine/scene/Component.h"

#include <functional>

namespace Builder {

// Checks the names of tracks and signals by which components refer to their timeline. A misspelt one would silently do nothing.
class TimelineNames {
public:
    void Note(Component& component, const Authored& fields);           // later calls override earlier ones
    void Check(const std::function<Ref<Object>(Object&)>& load) const; // call it when all objects exist

private:
    std::vector<std::pair<Component*, Authored>> lists;
};

} // namespace Builder
