#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

class GraphicsBuffer;

// One number a name for the whole process, from 1 on; 0 names nothing. Properties, keywords and pass tags alike.
struct ShaderNames {
    static int Id(std::string_view name);
    static const std::string& Name(int id);
};

// Values by name id: numbers, textures, buffers and arrays. Copies share them until one is written to, so that a recorded draw can keep the
// values of its material as they were.
class ShaderValues {
public:
    struct Value {
        enum class Kind : uint8_t { None, Numbers, Texture, Buffer, ConstantBuffer };
        int id = 0;
        Kind kind = Kind::None;
        uint32_t first = 0, count = 0; // numbers, among `Numbers()`; of a constant buffer its offset and size in bytes
        Ref<Object> object;            // texture or buffer
    };

    const Value* Find(int id) const; // none if it was never set
    std::span<const float> Numbers(const Value& value) const;
    std::span<const Value> All() const; // by id
    bool IsEmpty() const { return !shared; }
    uint64_t Version() const; // another one after each change; the same for copies that still share

    void SetNumbers(int id, std::span<const float> numbers); // 1 for a number, 4 for a vector, 16 for a matrix, more for arrays
    void SetTexture(int id, Texture* texture);
    void SetBuffer(int id, GraphicsBuffer* buffer);
    void SetConstantBuffer(int id, GraphicsBuffer* buffer, uint32_t offset, uint32_t size);
    void Remove(int id);
    void Clear() { shared = nullptr; }

private:
    struct Shared;
    std::shared_ptr<Shared> shared;
    Shared& Writable();
};

} // namespace Engine
