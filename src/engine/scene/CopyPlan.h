#pragma once

#include "engine/scene/AfterCopy.h"

namespace Engine {

// How members are copied, worked out once: what holds neither references nor run-time state goes in few large steps.
class CopyPlan {
public:
    // References to what is copied along lead to the copies. Others stay, but notes don't keep those to things of the scene.
    enum class Content { Fields, Notes };

    CopyPlan(std::span<const Field> members, Content content);
    static const CopyPlan& Of(const Type& type); // for its authored fields

    // Copies one owner of the members, or a row of them with so many bytes each.
    void Run(const void* from, void* to, const Copies& copies, size_t count = 1, size_t size = 0) const;

    std::vector<CopiedState::Function> afterCopy;

private:
    enum class Way { Bytes, Text, Assign, Reference, List, Event };
    struct Step {
        Way way;
        uint32_t offset, size;
        const ValueType* type = nullptr;
        size_t element = 0; // List: index of the elements' plan
    };
    Content content;
    std::vector<Step> steps;
    std::vector<CopyPlan> elements;

    void Add(const ValueType& type, uint32_t offset);
    Sys::Object* InPlaceOf(Sys::Object* object, const Copies& copies) const;
};

} // namespace Engine
