#pragma once

#include "engine/scene/Component.h"

namespace Kestrom {

// Stands on a template: how many unused instances the pools keep, and for how many seconds. The template itself stays as long as its
// instances would, until the pool of templates gets another default.
class PoolStrategy : public Component {
    ENGINE_TYPE(PoolStrategy, Component)

public:
    float prefabReleaseAfterFree = 30;
    float instanceReleaseAfterFree = 60;
    int instancePoolCount = 5;
};

} // namespace Kestrom
