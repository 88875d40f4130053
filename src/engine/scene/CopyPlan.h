#pragma once

#include "engine/scene/AfterCopy.h"

namespace Engine {

// How the authored fields of a type are copied, worked out once: what holds no references goes in few large steps.
class CopyPlan {
public:
    static const CopyPlan& Of(const Type& type);

    // References to numbered objects (see `ObjectHeader`) become references to their copies, where number 1 is the first; others stay.
    void Run(const void* from, void* to, const Copies& copies) const;

    std::vector<CopiedState::Function> afterCopy;

private:
    enum class Way { Bytes, Assign, Reference, List, Event };
    struct Step {
        Way way;
        uint32_t offset, size;
        const ValueType* type = nullptr;
        size_t element = 0; // List: index of the elements' plan
    };
    std::vector<Step> steps;
    std::vector<CopyPlan> elements;

    void Add(const ValueType& type, uint32_t offset);
};

} // namespace Engine
