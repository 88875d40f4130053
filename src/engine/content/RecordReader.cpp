/*
 * Fills objects from unpacked records. A pass makes the objects of one record, reads their fields,
 * hands over their data, checks who owns whom and then calls `afterRestore`. How stored fields map
 * to those in memory is worked out once for a shape and kept in the reader for later records.
 * Values carry no tags, so `at` has to move exactly as the forms tell, even over what is unknown
 * here; a read past the end raises.
 */
#include "engine/content/RecordReader.h"

#include "engine/content/SceneAsset.h"
#include "engine/object/EngineEvent.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

using namespace BundleFormat;

// Turns one record into objects.
class RecordPass {
public:
    RecordPass(RecordReader& reader, const BundleFile::Record& record, std::span<Sys::Object* const> links)
        : reader(reader), file(*reader.file), memory(record.memory), at(memory.get()), end(at + record.size), links(links) {}

    // The result leaves out the first object, which the caller has, and scene objects and
    // components. After an error the parts are ended here, since the caller gets no list of them.
    std::vector<WeakRef<Object>> Run(Object& first) {
        try {
            Fill(first);
        } catch (...) {
            EndParts();
            throw;
        }
        return std::move(independent);
    }

private:
    RecordReader& reader;
    const BundleFile& file;
    const std::shared_ptr<const std::byte[]> memory;
    const std::byte* at;
    const std::byte* end;
    std::span<Sys::Object* const> links;
    size_t room = 256 << 20; // bytes of memory for objects and lists: a small file could hold millions of empty ones

    struct Part {
        uint32_t shape;
        const Type* type; // null if this client has no such type; then there is no object either
        Ref<Sys::Object> object;
    };
    // Part k is what the reference code 2k + 1 means, so a part of unknown type keeps its place
    // without an object.
    std::vector<Part> parts;
    std::vector<WeakRef<Object>> independent;

    void Fill(Object& first) {
        // All objects are made before a field is read, as a reference may lead to a later part.
        MakeObjects(first);
        for (const Part& part : parts) {
            if (part.object)
                ReadFields(part.object.Get(), part.type->fields, part.shape);
            else
                SkipFields(part.shape);
        }
        for (const Part& part : parts)
            if (file.shapes[part.shape].hasData) GiveData(part);
        // The notes in the headers are cleared before a bad result raises, so that none stays
        // behind.
        const bool areTrees = AreTrees(first);
        for (const Part& part : parts)
            if (part.object) ObjectHeader::Of(part.object.Get()).SetNumber(0);
        if (!areTrees) throw std::runtime_error("damaged record");
        // From last to first, so the asset's own object comes after its parts.
        for (size_t i = parts.size(); i-- > 0;)
            if (parts[i].object && parts[i].type->afterRestore) parts[i].type->afterRestore(*parts[i].object);
    }

    // Whoever walks scene objects relies on this: all that they own are parts of this record, each has one owner, components always have
    // one, and no tree leads back into itself or is so deep that calls cannot follow it. Leaves notes on the parts.
    bool AreTrees(Object& first) const {
        // `Foreign` is 0, the number that `Fill` leaves on objects, so what belongs to another
        // record shows as foreign.
        enum : uint32_t { Foreign, Free, Owned };
        constexpr int deepest = 1000;
        std::vector<const SceneObject*> objects, level;
        for (const Part& part : parts) {
            if (part.object) ObjectHeader::Of(part.object.Get()).SetNumber(Free);
            if (const auto* object = Cast<SceneObject>(part.object)) objects.push_back(object);
        }
        // A second owner finds `Owned` instead of `Free`, and an object of another record is
        // `Foreign`; both fail.
        const auto own = [](const auto& owned) {
            return std::ranges::all_of(owned, [](const auto& part) {
                if (!part) return true; // of a type that is unknown here
                ObjectHeader& header = ObjectHeader::Of(part.Get());
                if (header.GetNumber() != Free) return false;
                header.SetNumber(Owned);
                return true;
            });
        };
        for (const SceneObject* object : objects)
            if (!own(object->components) || !own(object->Children())) return false;
        const auto isFree = [](const Sys::Object* part) { return ObjectHeader::Of(part).GetNumber() == Free; };
        for (const Part& part : parts)
            if (Cast<Component>(part.object) && isFree(part.object.Get())) return false;
        // Scene objects that are still free are the roots. They are gathered before a scene marks
        // them as its own below.
        std::ranges::copy_if(objects, std::back_inserter(level), isFree);
        if (!isFree(&first)) return false;
        if (const auto* scene = Cast<SceneAsset>(&first); scene && (std::ranges::count(scene->objects, nullptr) || !own(scene->objects)))
            return false;

        // Walks down from the roots and counts. Objects in a circle own each other, so none of
        // them is a root: with A alone and B and C owning each other, 1 of 3 is reached. A tree of
        // more than 1000 levels falls short in the same way.
        size_t reached = 0;
        for (int depth = 0; !level.empty() && depth < deepest; ++depth) {
            std::vector<const SceneObject*> below;
            for (const SceneObject* object : level)
                for (const Ref<SceneObject>& child : object->Children())
                    if (child) below.push_back(child.Get());
            reached += level.size();
            level = std::move(below);
        }
        return reached == objects.size();
    }

    // Ends the parts after an error. Scene objects are taken apart first, because an incomplete tree can't end as a whole.
    void EndParts() {
        for (const Part& part : parts)
            if (auto* object = Cast<SceneObject>(part.object)) object->components.clear(), object->children = {}, object->parent = nullptr;
        // Starts at 1 because the first object was passed in and is not for this pass to end.
        for (size_t i = 1; i < parts.size(); ++i)
            if (auto* object = Cast<Object>(parts[i].object)) Objects::End(*object);
    }

    const std::byte* Take(size_t size) {
        if (size > static_cast<size_t>(end - at)) throw std::runtime_error("damaged record");
        return std::exchange(at, at + size);
    }
    // 300 is stored as 172, 2: 172 & 127 = 44, then 2 << 7 = 256, together 300. At most five bytes
    // are taken, enough for 32 bits.
    uint32_t TakeSize() {
        uint32_t size = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            const auto byte = static_cast<uint32_t>(*Take(1));
            size |= (byte & 127) << shift;
            if (byte < 128) break;
        }
        return size;
    }
    // Reads a count of things that take at least `least` bytes each here, and `size` bytes in memory.
    uint32_t TakeCount(size_t size, uint32_t least = 1) {
        // Both checks come before the caller allocates anything. With 100 bytes left and elements
        // of at least 4, a count of 26 raises.
        const uint32_t count = TakeSize();
        if (count > static_cast<size_t>(end - at) / least || count * size > room) throw std::runtime_error("damaged record");
        room -= count * size;
        return count;
    }
    template <class T> T TakeAs() {
        T value;
        std::memcpy(&value, Take(sizeof(T)), sizeof(T));
        return value;
    }
    std::string TakeText() {
        const uint32_t size = TakeSize();
        return {reinterpret_cast<const char*>(Take(size)), size};
    }
    Sys::Object* TakeReference() {
        // Code 5 gives index 2 and is odd: object 2 of the record. Code 6 gives index 2 as well,
        // but among the links. For code 0 the index wraps around and is not used.
        const uint32_t code = TakeSize(), index = (code - 1) / 2;
        if (code == 0) return nullptr;
        if (index >= (code & 1 ? parts.size() : links.size())) throw std::runtime_error("damaged record");
        return code & 1 ? parts[index].object.Get() : links[index];
    }

    // A reference to a component of another template is stored as a link to that template's object.
    Sys::Object* Fitting(Sys::Object* object, const Type& type) {
        // Keeps an object of another class out of the field: except for the case below it becomes
        // null.
        if (!object || object->GetType().Is(type)) return object;
        auto* whole = Cast<SceneObject>(object);
        if (!whole || !type.Is(Component::StaticType()) || !std::ranges::count(links, object)) return nullptr;
        // Can be null when templates link to each other in a circle, as the other one may then
        // still be empty.
        Component* component = whole->GetComponent(type);
        if (component)
            whole->hideFlags |= Object::KeepWhenUnused; // nobody holds it by its component
        else
            reader.Warn(whole->name + ", which is needed here, has no " + std::string(type.name) + " yet");
        return component;
    }

    void MakeObjects(Object& first) {
        constexpr size_t usualObject = 200;
        parts.resize(TakeCount(sizeof(Part) + usualObject));
        for (Part& part : parts) {
            part.shape = TakeSize();
            if (part.shape >= file.shapes.size() || file.shapes[part.shape].type == Shape::Struct)
                throw std::runtime_error("damaged record");
            part.type = file.types[file.shapes[part.shape].type];
            if (&part == &parts.front()) {
                // The caller has made this object already, so its type must be exactly the stored
                // one, or fields would be written at the wrong offsets.
                if (part.type != &first.GetType()) throw std::runtime_error("damaged record");
                part.object = &first;
            } else if (part.type)
                part.object = Make(*part.type);
        }
    }
    Ref<Sys::Object> Make(const Type& type) {
        // Scene objects leave here and components fail the test below, so neither gets into
        // `independent`.
        if (&type == &SceneObject::StaticType()) return New<SceneObject>(SceneObject::Bare());
        Ref<Sys::Object> made = type.Create();
        if (type.Is(Object::StaticType()) && !type.Is(Component::StaticType())) independent.push_back(static_cast<Object*>(made.Get()));
        return made;
    }

    void ReadFields(void* owner, const std::vector<Field>& fields, uint32_t shape) {
        for (const RecordReader::Step& step : reader.StepsFor(shape, fields)) {
            void* to = static_cast<char*>(owner) + step.offset;
            if (step.plainSize)
                std::memcpy(to, Take(step.plainSize), step.plainSize);
            else if (step.type)
                ReadValue(to, *step.type, step.form);
            else
                SkipValue(step.form);
        }
    }

    void ReadValue(void* to, const ValueType& type, uint32_t form) {
        switch (type.kind) {
        case Kind::Bool: *static_cast<bool*>(to) = TakeAs<uint8_t>() != 0; break;
        case Kind::Text: *static_cast<std::string*>(to) = TakeText(); break;
        case Kind::AnimationCurve:
        case Kind::Gradient:
        case Kind::Record: ReadFields(to, *type.fields, file.forms[form].number); break;
        case Kind::Enumeration: {
            const auto number = TakeAs<int32_t>();
            // Widening keeps the sign: -1 becomes eight bytes of 255, of which the enumeration
            // takes as many low ones as it has. This relies on little-endian order.
            const int64_t wide = number;
            std::memcpy(to, &wide, type.size);
            break;
        }
        case Kind::Reference:
        case Kind::WeakReference: {
            type.set(to, Fitting(TakeReference(), *type.type));
            break;
        }
        case Kind::Event: ReadEvent(*static_cast<EngineEventBase*>(to)); break;
        // The list gets its length first and is then read like an array. `room` is charged with
        // the element's size in memory, while the bytes left are checked against its stored size,
        // or 1 if that varies.
        case Kind::List: type.resize(to, TakeCount(type.element->size, std::max(1u, PlainSize(type.element->kind)))); [[fallthrough]];
        case Kind::Array: ReadItems(type.items(to), *type.element, form + 1); break;
        default: std::memcpy(to, Take(type.size), type.size);
        }
    }

    void ReadItems(ValueType::Items items, const ValueType& type, uint32_t form) {
        // Plain elements lie in the record as in memory: 100 of 4 bytes are one copy of 400. An
        // empty list may have a null pointer, which `memcpy` doesn't allow even for 0 bytes.
        if (const uint32_t size = PlainSize(type.kind)) {
            if (items.count) std::memcpy(items.first, Take(items.count * size), items.count * size);
            return;
        }
        auto* item = static_cast<char*>(items.first);
        for (size_t i = 0; i < items.count; ++i, item += type.size) ReadValue(item, type, form);
    }

    void ReadEvent(EngineEventBase& event) {
        event.authored.resize(TakeCount(sizeof(AuthoredListener)));
        for (AuthoredListener& listener : event.authored) {
            listener.target = Cast<Object>(TakeReference());
            listener.method = TakeText();
            listener.mode = static_cast<AuthoredListener::Mode>(TakeAs<uint8_t>());
            listener.argument = TakeArgument();
        }
    }
    // The byte decides how many bytes follow, so after an unknown one the rest can't be read.
    Argument TakeArgument() {
        switch (TakeAs<uint8_t>()) {
        case 0: return {};
        case 1: return TakeAs<float>();
        case 2: return TakeAs<int>();
        case 3: return TakeAs<uint8_t>() != 0;
        case 4: return TakeText();
        case 5: return TakeAs<Vector2>();
        case 6: return Ref<Sys::Object>(TakeReference());
        default: throw std::runtime_error("damaged record");
        }
    }

    void SkipFields(uint32_t shape) {
        const Shape& fields = file.shapes[shape];
        for (const FieldEntry& field : file.fields.subspan(fields.firstField, fields.fieldCount)) SkipValue(field.form);
    }
    void SkipValue(uint32_t form) {
        const ValueForm& value = file.forms[form];
        const auto kind = static_cast<Kind>(value.kind);
        switch (kind) {
        case Kind::Text: Take(TakeSize()); break;
        case Kind::AnimationCurve:
        case Kind::Gradient:
        case Kind::Record: SkipFields(value.number); break;
        case Kind::Enumeration: Take(sizeof(int32_t)); break;
        case Kind::Reference:
        case Kind::WeakReference: TakeSize(); break;
        case Kind::Event: {
            // Listeners vary in length, so the event is read as usual, into one that is then
            // dropped.
            EngineEvent<> nobody;
            ReadEvent(nobody);
            break;
        }
        case Kind::List:
        case Kind::Array:
            // Nothing is kept, so a list is charged no memory and its count is checked just
            // against the bytes left.
            for (uint32_t count = kind == Kind::List ? TakeCount(0) : value.number; count > 0; --count) SkipValue(form + 1);
            break;
        default: Take(PlainSize(kind));
        }
    }

    void GiveData(const Part& part) {
        // Size and bytes are taken even if nobody wants them, as the next part's data comes right
        // behind.
        const uint32_t size = TakeSize();
        const std::span data(Take(size), size);
        // In a record of 100 bytes a block of 60 shares the memory, since 120 > 100; one of 50
        // does not and comes with null instead.
        const bool isMost = 2 * data.size() > static_cast<size_t>(end - memory.get()); // a small part would keep the whole record
        if (part.object && part.type->takeData) part.type->takeData(*part.object, {data, isMost ? memory : nullptr});
    }
};

std::vector<WeakRef<Object>> RecordReader::Read(const BundleFile::Record& record, Object& first, std::span<Sys::Object* const> links) {
    return RecordPass(*this, record, links).Run(first);
}

const std::vector<RecordReader::Step>& RecordReader::StepsFor(uint32_t shape, const std::vector<Field>& fields) {
    // Compared by address: a shape that is read into different field lists has a plan for each.
    for (const Plan& plan : plans[shape])
        if (plan.fields == &fields) return plan.steps;
    // `ReadFields` still walks one plan while nested structs add others, so plans must not move;
    // adding at the front leaves the existing ones in place.
    return plans[shape].emplace_front(Plan{&fields, Match(shape, fields)}).steps;
}

std::vector<RecordReader::Step> RecordReader::Match(uint32_t number, const std::vector<Field>& fields) {
    const Shape& shape = file->shapes[number];
    std::vector<Step> steps;
    for (const FieldEntry& stored : file->fields.subspan(shape.firstField, shape.fieldCount)) {
        // Matched by name, so the order of fields in the code may differ from the stored one. A
        // field that the file lacks gets no step and keeps the value it has.
        const auto field =
            std::find_if(fields.begin(), fields.end(), [&](const Field& field) { return field.name == file->Text(stored.name); });
        if (field == fields.end() || !Fits(stored.form, *field->type)) {
            const std::string owner(shape.type == Shape::Struct ? "a struct" : file->types[shape.type]->fullName);
            Warn(std::string(file->Text(stored.name)) + " of " + owner + (field == fields.end() ? " is unknown" : " has another kind"));
            steps.push_back({nullptr, 0, 0, stored.form});
            continue;
        }
        const uint32_t size = field->type->kind == Kind::Bool ? 0 : PlainSize(field->type->kind); // not every byte is a bool
        // Joins fields that are neighbours in memory too: 4 bytes at offset 8 and 4 at 12 become
        // one step of 8 bytes at 8. Padding, or a step that isn't plain, ends the run.
        if (size && !steps.empty() && steps.back().plainSize && steps.back().offset + steps.back().plainSize == field->offset)
            steps.back().plainSize += size;
        else
            steps.push_back({field->type, field->offset, size, stored.form});
    }
    return steps;
}

bool RecordReader::Fits(uint32_t form, const ValueType& type) const {
    const auto kind = static_cast<Kind>(file->forms[form].kind);
    const auto isReference = [](Kind kind) { return kind == Kind::Reference || kind == Kind::WeakReference; };
    // Strong and weak references are stored alike, so one can be read as the other.
    if (kind != type.kind) return isReference(kind) && isReference(type.kind);
    // Elements are read by the count in memory, so another length would leave `at` in the wrong
    // place.
    if (kind == Kind::Array && type.items(nullptr).count != file->forms[form].number) return false;
    return !type.element || Fits(form + 1, *type.element);
}

void RecordReader::Warn(const std::string& text) {
    // `insert` tells whether the text is new, so the same warning is logged once for a reader.
    if (warnings.insert(text).second) Debug::LogWarning("[AssetBundle]" + std::string(file->Name()) + ": " + text);
}

} // namespace Engine
