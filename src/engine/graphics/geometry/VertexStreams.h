#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/object/Type.h"

namespace Engine {

ENGINE_ENUM(VertexInput, Position, Normal, Tangent, Color, UV0, UV1, UV2, UV3)

// Bytes hold 0 to 1, those of normals and tangents -1 to 1.
enum class ChannelFormat : uint8_t { Float, Half, Byte };
ENGINE_ENUM(ChannelFormat, Float, Half, Byte)

// How one input of the vertices is stored.
struct VertexChannel {
    VertexInput input = VertexInput::Position;
    ChannelFormat format = ChannelFormat::Float;
    uint8_t size = 3;   // numbers a vertex
    uint8_t stream = 0; // 0 or 1: what changes often may lie apart from the rest

    bool IsSigned() const { return input == VertexInput::Normal || input == VertexInput::Tangent; }
    uint32_t GetBytes() const; // a vertex, padded to whole words
    bool operator==(const VertexChannel&) const = default;
    static void Describe(TypeBuilder<VertexChannel>& type);
};

// The vertices of a mesh in the form in which the card gets them.
class VertexStreams {
public:
    struct Location {
        const VertexChannel* channel = nullptr; // null if there is no such input
        uint32_t offset = 0, stride = 0;        // in bytes, within the channel's stream
    };

    uint32_t GetCount() const { return count; }
    std::span<const VertexChannel> GetChannels() const { return channels; }
    std::span<const uint8_t> GetBytes(int stream) const { return bytes[static_cast<size_t>(stream)]; }
    Location Find(VertexInput input) const;

    // Reads `size` numbers for each vertex. Numbers that are not stored get the defaults that shaders read.
    void Read(VertexInput input, float* to, uint32_t size) const;
    // Writes into a channel, which must exist.
    void Write(VertexInput input, const float* from, uint32_t size);
    // Converts the vertices to other channels and another number.
    void Arrange(std::vector<VertexChannel> newChannels, uint32_t newCount);
    void Drop() { bytes = {}; }

    // Takes the bytes of both streams and returns the rest. Raises an error if there are too few.
    std::span<const std::byte> Restore(std::span<const std::byte> data);

    static void Describe(TypeBuilder<VertexStreams>& type);

private:
    uint32_t count = 0;
    std::vector<VertexChannel> channels;
    std::array<std::vector<uint8_t>, 2> bytes;

    void Resize(); // the streams, by the other two
};

} // namespace Engine
