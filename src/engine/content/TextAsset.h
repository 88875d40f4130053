#pragma once

#include "engine/object/Type.h"

namespace Engine {

// A file as it is: text, a precompiled script, a table of translations.
class TextAsset : public Object {
    ENGINE_TYPE(TextAsset, Object)

public:
    const std::string& GetText() const { return text; }
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(text)); }
    void SetBytes(std::span<const std::byte> bytes) { text.assign(reinterpret_cast<const char*>(bytes.data()), bytes.size()); }
    std::string TakeText() { return std::exchange(text, {}); } // for whoever then unloads the asset
    std::string ToString() const override { return text; }

private:
    std::string text;
};

} // namespace Engine
