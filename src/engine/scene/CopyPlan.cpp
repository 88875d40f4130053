/*
 * Turns descriptions of members into a list of steps once and then copies objects by running it.
 * `Add` sorts each member into a way: neighbouring plain data merges into one block, references
 * and events are led to the copies, and lists of such values get a plan of their own for one
 * element. `Of` keeps one plan a type, while `AddNotes` wraps a plan in a function for
 * `CopiedState`. `Run` doesn't call the functions in `afterCopy`; that is left to its caller.
 */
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

// Must come before the first `CopyPlan::Of` for the type, which keeps the list it finds then.
void CopiedState::Add(const Type& type, Function function) { AllCopiedState().emplace_back(&type, std::move(function)); }

void CopiedState::AddNotes(const Type& type, std::span<const Field> members) {
    // The lambda below owns a copy of the plan, so `members` may go after this call, but the value
    // types they point to must last. Offsets count from the start of the `Sys::Object`.
    const CopyPlan plan(members, CopyPlan::Content::Notes);
    Add(type, [plan](Sys::Object& copy, const Sys::Object& source, const Copies& copies) { plan.Run(&source, &copy, copies); });
}

std::vector<CopiedState::Function> CopiedState::Of(const Type& type) {
    std::vector<Function> functions;
    for (const auto& [known, function] : AllCopiedState())
        if (type.Is(*known)) functions.push_back(function);
    return functions;
}

// Has the value neither references nor members beside its fields? Those are run-time state, even if they lie in what looks like padding.
static bool CanGoAsWhole(const ValueType& type) {
    switch (type.kind) {
    case Kind::Reference:
    case Kind::WeakReference:
    case Kind::Event: return false;
    case Kind::List:
    case Kind::Array: return CanGoAsWhole(*type.element);
    default: break;
    }
    if (!type.fields) return true;
    size_t described = 0;
    for (const Field& field : *type.fields) described += field.type->size;
    // A flag of 1 byte and a float of 4 describe 5 of 8 bytes, so such a value goes field by
    // field; two floats fill all 8.
    return described == type.size && std::ranges::all_of(*type.fields, [](const Field& field) { return CanGoAsWhole(*field.type); });
}

CopyPlan::CopyPlan(std::span<const Field> members, Content content) : content(content) {
    for (const Field& member : members) Add(*member.type, member.offset);
}

const CopyPlan& CopyPlan::Of(const Type& type) {
    // Sized once, so all types must be known before the first call.
    static std::vector<std::unique_ptr<CopyPlan>> plans(Type::All().size());
    auto& plan = plans[type.Number()];
    if (!plan) {
        plan = std::make_unique<CopyPlan>(type.fields, Content::Fields);
        plan->afterCopy = CopiedState::Of(type);
    }
    return *plan;
}

void CopyPlan::Add(const ValueType& type, uint32_t offset) {
    if (CanGoAsWhole(type)) {
        // Plain members of 4 bytes at 8 and 12 become one step of 8 bytes at 8. One at 20 starts a
        // new step, so that the undescribed bytes from 16 on are left alone.
        Step* last = steps.empty() ? nullptr : &steps.back();
        if (type.kind == Kind::Text)
            steps.push_back({Way::Text, offset, type.size});
        else if (!type.plain)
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
        // `elements.size()` is the index that the plan added next will get.
        steps.push_back({Way::List, offset, type.size, &type, elements.size()});
        elements.push_back(CopyPlan({&element, 1}, content));
        break;
    }
    case Kind::Array: {
        const auto count = type.size / type.element->size;
        // An array of 24 bytes with elements of 8 is unrolled into members at `offset`, +8 and
        // +16.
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
    // The listeners still have the targets of the source here; the loop then leads each to its
    // copy.
    to.authored = from.authored;
    for (AuthoredListener& listener : to.authored) {
        listener.target = copies.InPlaceOf(listener.target.Get());
        if (auto* argument = std::get_if<Ref<Sys::Object>>(&listener.argument)) *argument = copies.InPlaceOf(argument->Get());
    }
}

void CopyPlan::Run(const void* from, void* to, const Copies& copies, size_t count, size_t size) const {
    for (const Step& step : steps) {
        const auto each = [&](auto copy) {
            // With offset 4, size 16 and count 3 this visits 4, 20 and 36; for a single owner the
            // size doesn't matter.
            for (size_t at = step.offset, i = 0; i < count; ++i, at += size)
                copy(static_cast<const char*>(from) + at, static_cast<char*>(to) + at);
        };
        switch (step.way) {
        case Way::Bytes: each([&](const void* source, void* target) { std::memcpy(target, source, step.size); }); break;
        case Way::Text:
            each([](const void* source, void* target) {
                const auto& text = *static_cast<const std::string*>(source);
                auto& copy = *static_cast<std::string*>(target);
                if (!text.empty() || !copy.empty()) copy = text; // most are empty
            });
            break;
        case Way::Assign: each([&](const void* source, void* target) { step.type->assign(target, source); }); break;
        case Way::Reference:
            each([&](const void* source, void* target) { step.type->set(target, InPlaceOf(step.type->get(source), copies)); });
            break;
        case Way::Event:
            each([&](const void* source, void* target) {
                CopyEvent(*static_cast<const EngineEventBase*>(source), *static_cast<EngineEventBase*>(target), copies);
            });
            break;
        case Way::List:
            each([&](const void* source, void* target) {
                const auto items = step.type->items(const_cast<void*>(source));
                // Must come before the target's items are fetched, as growing a list may move
                // them.
                step.type->resize(target, items.count);
                elements[step.element].Run(items.first, step.type->items(target).first, copies, items.count, step.type->element->size);
            });
            break;
        }
    }
}

} // namespace Engine
