#pragma once

#include "builder/textassets/Authored.h"
#include "engine/object/Type.h"

#include <optional>

namespace Builder {

using namespace Engine;

// Reads authored values into the fields of objects. What is wrong is reported and stays as it was.
class ValueReader {
public:
    void ReadFields(const Authored& values, const std::vector<Field>& fields, void* owner, std::string_view ownerName);
    void Read(const Authored& value, const ValueType& type, void* to);

protected:
    ~ValueReader() = default;
    virtual void ReadReference(const Authored& value, const ValueType& type, void* to) = 0;
    virtual void ReadEvent(const Authored& value, EngineEventBase& to) = 0;
    // False for types that are written like all others.
    virtual bool ReadSpecial(const Authored& value, const ValueType& type, void* to) = 0;

private:
    void ReadElements(const Authored& value, const ValueType& type, void* to);
};

// For values of known types. What is wrong is reported and gives none.
std::vector<float> ReadNumbers(const Authored& value, size_t least, size_t most);
std::optional<Color> ReadColor(const Authored& value);
std::optional<int> ReadLayer(const Authored& value); // a name or a number

} // namespace Builder
