#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Client {

// Lists up to which quality level each feature is worth its cost, by name.
class FeaturesQuality : public ScriptableObject {
    ENGINE_TYPE(FeaturesQuality, ScriptableObject)

public:
    struct FeaturesQualityItem {
        std::string name;
        int limitLevel = 0;

        static void Describe(TypeBuilder<FeaturesQualityItem>& type);
    };

    std::vector<FeaturesQualityItem> list; // the first entry with a name counts

    void Active() { impl = this; }              // from now on this table answers
    static int GetLevel(std::string_view name); // 3 if no table lists it

private:
    static inline WeakRef<FeaturesQuality> impl;
};

} // namespace Client
