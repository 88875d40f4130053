#pragma once

#include "builder/textassets/Authored.h"
#include "engine/object/Type.h"

#include <optional>

namespace Builder {

using namespace Engine;

// Reads authored values into the fields of objects. Invalid values are reported and leave the field unchanged.
class ValueReader {
public:
    void ReadFields(const Authored& values, const std::vector<Field>& fields, void* owner, std::string_view ownerName);
    void Read(const Authored& value, const ValueType& type, void* to);

protected:
    ~ValueReader() = default;
    virtual void ReadReference(const Authored& value, const ValueType& type, void* to) = 0;
    virtual void ReadEvent(const Authored& value, EngineEventBase& to) = 0;
    // Returns false for types that are written like all others.
    virtual bool ReadSpecial(const Authored& value, const ValueType& type, void* to) = 0;

private:
    void ReadElements(const Authored& value, const ValueType& type, void* to);
};

// Read values of known types. Invalid values are reported, and the result is empty.
std::vector<float> ReadNumbers(const Authored& value, size_t least, size_t most);
std::optional<Color> ReadColor(const Authored& value);
std::optional<int> ReadLayer(const Authored& value); // a name or a number

} // namespace Builder
