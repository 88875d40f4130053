#pragma once

#include "engine/graphics/shader/DefaultTexture.h"
#include "engine/object/Object.h"

#include <span>
#include <string_view>
#include <vector>

namespace Engine {

class GraphicsBuffer;
class Texture;

// One number for each name in the whole process, from 1 on; 0 and -1 name nothing. Properties, keywords and pass tags share them.
struct ShaderNames {
    static int Id(std::string_view name);
    static const std::string& Name(int id);

    // What a block may say about the drawn object itself. These have the ids from 1 on, so the first values of a set tell if it has any.
    static constexpr std::string_view ofObjects[] = {"LightmapST", "_LightmapST", "SHAr", "SHAg",      "SHAb",        "SHBr",
                                                     "SHBg",       "SHBb",        "SHC",  "LightData", "LightIndices"};
};

// Values by name id (numbers, textures, buffers, arrays) and the keywords that are on. Copies share them until one is written to, so that a
// recorded draw can keep its material as it was.
class ShaderValues {
public:
    struct Value {
        enum class Kind : uint8_t { Numbers, Texture, Buffer, ConstantBuffer };
        int id = 0;
        Kind kind = Kind::Numbers;
        DefaultTexture otherwise = DefaultTexture::White; // of a texture that a shader declares: its object is null
        uint32_t first =
            0; // numbers: where they begin among all; texture: the level that images read; constant buffer: bytes from its start
        uint32_t count = 0; // numbers; bytes of a constant buffer
        Ref<Object> object; // texture or buffer
    };

    ShaderValues() = default;
    ShaderValues(const ShaderValues& other);
    ShaderValues(ShaderValues&& other) noexcept : shared(std::exchange(other.shared, nullptr)) {}
    ShaderValues& operator=(ShaderValues other) noexcept { return std::swap(shared, other.shared), *this; }
    ~ShaderValues() { Clear(); }

    const Value* Find(int id) const; // null if it was never set
    std::span<const float> Numbers(const Value& value) const;
    std::span<const float> Numbers(int id) const; // empty if there are none of that name
    std::span<const Value> All() const;           // by id
    std::span<const int> Keywords() const;        // in order
    bool HasKeyword(int id) const;
    bool IsEmpty() const { return !shared; }
    uint64_t Version() const; // another one after each change; the same for copies that still share; 0 if empty
    bool operator==(const ShaderValues& other) const;
    bool TellsOfObject() const { return !All().empty() && static_cast<size_t>(All()[0].id) <= std::size(ShaderNames::ofObjects); }

    void SetNumbers(int id, std::span<const float> numbers); // 1 for a number, 4 for a vector, 16 for a matrix, more for arrays
    void SetTexture(int id, Texture* texture, int level = 0);
    void SetTexture(int id, DefaultTexture texture);
    void SetBuffer(int id, GraphicsBuffer* buffer);
    void SetConstantBuffer(int id, GraphicsBuffer* buffer, uint32_t offset, uint32_t size);
    void SetKeyword(int id, bool isOn);
    void Remove(int id);
    void Clear();

private:
    struct Shared;
    Shared* shared = nullptr;

    Shared& Writable();
    void Set(Value value);
};

} // namespace Engine
