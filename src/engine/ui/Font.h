#pragma once

#include "engine/object/Type.h"

namespace Engine {

// A font file: TTF, OTF or TTC, of which the first face counts.
class Font : public Object {
    ENGINE_TYPE(Font, Object)

public:
    std::span<const std::byte> GetBytes() const { return bytes; }
    void SetBytes(std::span<const std::byte> file) { bytes.assign(file.begin(), file.end()); }

private:
    std::vector<std::byte> bytes;
};

} // namespace Engine
