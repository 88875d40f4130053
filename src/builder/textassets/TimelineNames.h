#pragma once

#include "builder/textassets/ValueReader.h"
#include "engine/scene/Component.h"

#include <functional>

namespace Builder {

// The names of tracks and signals by which components hold on to their timeline: a misspelt one would just do nothing.
class TimelineNames {
public:
    void Note(Component& component, const Authored& fields);           // what is read later goes over it
    void Check(const std::function<Ref<Object>(Object&)>& load) const; // once all stand in their places

private:
    std::vector<std::pair<Component*, Authored>> lists;
};

} // namespace Builder
