#pragma once

#include "engine/scene/Component.h"

namespace Kestrom {

// On a template: how long the pools keep what is not used, in seconds, and how many of its instances. The template itself stays as long as
// its instances would, until the pool of templates gets another default.
class PoolStrategy : public Component {
    ENGINE_TYPE(PoolStrategy, Component)

public:
    float prefabReleaseAfterFree = 30;
    float instanceReleaseAfterFree = 60;
    int instancePoolCount = 5;
};

} // namespace Kestrom
