#include "engine/scene/CopyPlan.h"

#include "engine/object/EngineEvent.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <memory>

namespace Engine {

static std::vector<std::pair<const Type*, CopiedState::Function>>& AllCopiedState() {
    static std::vector<std::pair<const Type*, CopiedState::Function>> all;
    return all;
}

void CopiedState::Add(const Type& type, Function function) { AllCopiedState().emplace_back(&type, std::move(function)); }

void CopiedState::AddNotes(const Type& type, std::span<const Field> members) {
    const CopyPlan plan(members, CopyPlan::Content::Notes);
    Add(type, [plan](Sys::Object& copy, const Sys::Object& source, const Copies& copies) { plan.Run(&source, &copy, copies); });
}

std::vector<CopiedState::Function> CopiedState::Of(const Type& type) {
    std::vector<Function> functions;
    for (const auto& [known, function] : AllCopiedState())
        if (type.Is(*known)) functions.push_back(function);
    return functions;
}

static bool HoldsReferences(const ValueType& type) {
    switch (type.kind) {
    case Kind::Reference:
    case Kind::WeakReference:
    case Kind::Event: return true;
    case Kind::List:
    case Kind::Array: return HoldsReferences(*type.element);
    default: return type.fields && std::ranges::any_of(*type.fields, [](const Field& field) { return HoldsReferences(*field.type); });
    }
}

CopyPlan::CopyPlan(std::span<const Field> members, Content content) : content(content) {
    for (const Field& member : members) Add(*member.type, member.offset);
}

const CopyPlan& CopyPlan::Of(const Type& type) {
    static std::vector<std::unique_ptr<CopyPlan>> plans(Type::All().size());
    auto& plan = plans[type.Number()];
    if (!plan) {
        plan = std::make_unique<CopyPlan>(type.fields, Content::Fields);
        plan->afterCopy = CopiedState::Of(type);
    }
    return *plan;
}

void CopyPlan::Add(const ValueType& type, uint32_t offset) {
    if (!HoldsReferences(type)) {
        Step* last = steps.empty() ? nullptr : &steps.back();
        if (!type.plain)
            steps.push_back({Way::Assign, offset, type.size, &type});
        else if (last && last->way == Way::Bytes && last->offset + last->size == offset)
            last->size += type.size;
        else
            steps.push_back({Way::Bytes, offset, type.size});
        return;
    }
    switch (type.kind) {
    case Kind::Reference:
    case Kind::WeakReference: steps.push_back({Way::Reference, offset, type.size, &type}); break;
    case Kind::Event: steps.push_back({Way::Event, offset, type.size}); break;
    case Kind::List: {
        const Field element{"", type.element, 0};
        steps.push_back({Way::List, offset, type.size, &type, elements.size()});
        elements.push_back(CopyPlan({&element, 1}, content));
        break;
    }
    case Kind::Array: {
        const auto count = type.size / type.element->size;
        for (uint32_t i = 0; i < count; ++i) Add(*type.element, offset + i * type.element->size);
        break;
    }
    default:
        for (const Field& field : *type.fields) Add(*field.type, offset + field.offset);
    }
}

Sys::Object* CopyPlan::InPlaceOf(Sys::Object* object, const Copies& copies) const {
    const bool staysBehind = content == Content::Notes && (Cast<SceneObject>(object) || Cast<Component>(object));
    return staysBehind ? copies.Of(object) : copies.InPlaceOf(object);
}

static void CopyEvent(const EngineEventBase& from, EngineEventBase& to, const Copies& copies) {
    to.authored = from.authored;
    for (AuthoredListener& listener : to.authored) {
        listener.target = copies.InPlaceOf(listener.target.Get());
        if (auto* argument = std::get_if<Ref<Sys::Object>>(&listener.argument)) *argument = copies.InPlaceOf(argument->Get());
    }
}

void CopyPlan::Run(const void* from, void* to, const Copies& copies) const {
    for (const Step& step : steps) {
        const void* source = static_cast<const char*>(from) + step.offset;
        void* target = static_cast<char*>(to) + step.offset;
        switch (step.way) {
        case Way::Bytes: std::memcpy(target, source, step.size); break;
        case Way::Assign: step.type->assign(target, source); break;
        case Way::Reference: step.type->set(target, InPlaceOf(step.type->get(source), copies)); break;
        case Way::Event: CopyEvent(*static_cast<const EngineEventBase*>(source), *static_cast<EngineEventBase*>(target), copies); break;
        case Way::List: {
            const auto items = step.type->items(const_cast<void*>(source));
            step.type->resize(target, items.count);
            char* copied = static_cast<char*>(step.type->items(target).first);
            const uint32_t size = step.type->element->size;
            for (size_t i = 0; i < items.count; ++i)
                elements[step.element].Run(static_cast<char*>(items.first) + i * size, copied + i * size, copies);
            break;
        }
        }
    }
}

} // namespace Engine
