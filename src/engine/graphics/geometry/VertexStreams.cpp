/*
 * Keeps the vertices of a mesh as interleaved bytes in up to two streams and converts them to and
 * from floats. The order of the channels fixes the layout: Find adds up their sizes to locate an
 * input, and Read and Write step through the vertices from there. Arrange changes the layout by
 * reading each input from the old streams and writing it into new ones. Channels are checked by
 * CanStore before Arrange or Restore lays out bytes by them, since they index fixed arrays.
 */
#include "engine/graphics/geometry/VertexStreams.h"

#include <algorithm>

namespace Engine {

void VertexChannel::Describe(TypeBuilder<VertexChannel>& type) {
    type.Field("input", &VertexChannel::input)
        .Field("format", &VertexChannel::format)
        .Field("size", &VertexChannel::size)
        .Field("stream", &VertexChannel::stream);
}

// Content stores the bytes as data. Here they are listed only for copies of meshes.
void VertexStreams::Describe(TypeBuilder<VertexStreams>& type) {
    type.Field("count", &VertexStreams::count).Field("channels", &VertexStreams::channels).Field("bytes", &VertexStreams::bytes);
}

namespace {

// The order must match ChannelFormat. CanStore also uses the length to reject unknown formats.
constexpr uint32_t sizeOf[] = {4, 2, 1}; // by format

// What shaders read for an input that a mesh lacks.
float DefaultOf(VertexInput input, uint32_t component) {
    // Gives white for colors, (0, 0, 1) for normals, (1, 0, 0, 1) for tangents and (0, 0, 0, 1)
    // for the others.
    switch (input) {
    case VertexInput::Color: return 1;
    case VertexInput::Normal: return component == 2;
    case VertexInput::Tangent: return component == 0 || component == 3;
    default: return component == 3;
    }
}

template <class T> T Load(const uint8_t* from) {
    T value;
    // Copying avoids reading a T through a pointer to bytes, which need not be aligned for it.
    std::memcpy(&value, from, sizeof(T));
    return value;
}

float Decode(const VertexChannel& channel, const uint8_t* from) {
    if (channel.format == ChannelFormat::Float) return Load<float>(from);
    if (channel.format == ChannelFormat::Half) return static_cast<float>(Load<_Float16>(from));
    // A signed byte of -128 would give slightly less than -1, hence the limit.
    return channel.IsSigned() ? std::max(static_cast<float>(Load<int8_t>(from)) / 127, -1.0f) : static_cast<float>(*from) / 255;
}

void Encode(const VertexChannel& channel, float value, uint8_t* to) {
    if (channel.format == ChannelFormat::Float) {
        std::memcpy(to, &value, sizeof(value));
    } else if (channel.format == ChannelFormat::Half) {
        const auto half = static_cast<_Float16>(value);
        std::memcpy(to, &half, sizeof(half));
    } else {
        // Values outside of the range are clamped before rounding. For normals and tangents, -1
        // becomes -127, stored as 129, which Decode reads as -127 again.
        const bool isSigned = channel.IsSigned();
        *to = static_cast<uint8_t>(Maths::RoundToInt(std::clamp(value, isSigned ? -1.0f : 0.0f, 1.0f) * (isSigned ? 127 : 255)));
    }
}

} // namespace

// Three halves take 6 bytes and are padded to 8.
uint32_t VertexChannel::GetBytes() const { return (sizeOf[static_cast<int>(format)] * size + 3) & ~3u; }

VertexStreams::Location VertexStreams::Find(VertexInput input) const {
    Location location;
    std::array<uint32_t, 2> strides = {};
    for (const VertexChannel& channel : channels) {
        // The offset is the sum of the earlier channels in the same stream, but the stride is
        // known only after the loop. With 12, 4 and 4 bytes in one stream, the second channel has
        // offset 12 and stride 20. The pointer holds until `channels` changes.
        if (channel.input == input) location = {&channel, strides[channel.stream], 0};
        strides[channel.stream] += channel.GetBytes();
    }
    if (location.channel) location.stride = strides[location.channel->stream];
    return location;
}

// `to` needs room for `count` * `size` numbers. A missing channel leaves `known` and the stride at
// 0, so the null pointer is never moved or read. A stored channel needs its bytes, which Drop
// takes away while `count` stays.
void VertexStreams::Read(VertexInput input, float* to, uint32_t size) const {
    const Location location = Find(input);
    const uint32_t known = location.channel ? std::min<uint32_t>(size, location.channel->size) : 0;
    const uint32_t step = known ? sizeOf[static_cast<int>(location.channel->format)] : 0;
    const uint8_t* vertex = known ? bytes[location.channel->stream].data() + location.offset : nullptr;
    for (uint32_t i = 0; i < count; ++i, vertex += location.stride, to += size) {
        for (uint32_t k = 0; k < known; ++k) to[k] = Decode(*location.channel, vertex + k * step);
        for (uint32_t k = known; k < size; ++k) to[k] = DefaultOf(input, k);
    }
}

void VertexStreams::Write(VertexInput input, const float* from, uint32_t size) {
    const Location location = Find(input);
    const uint32_t step = sizeOf[static_cast<int>(location.channel->format)];
    uint8_t* vertex = bytes[location.channel->stream].data() + location.offset;
    // Components that `from` lacks get defaults, and those beyond the channel's size are skipped.
    for (uint32_t i = 0; i < count; ++i, vertex += location.stride, from += size)
        for (uint32_t k = 0; k < location.channel->size; ++k)
            Encode(*location.channel, k < size ? from[k] : DefaultOf(input, k), vertex + k * step);
}

static bool CanStore(const std::vector<VertexChannel>& channels) {
    // An input may occur only once, since Find returns a single place for it.
    return std::ranges::all_of(channels, [&](const VertexChannel& channel) {
        return channel.stream < 2 && channel.size >= 1 && channel.size <= 4 && static_cast<size_t>(channel.format) < std::size(sizeOf) &&
               std::ranges::count(channels, channel.input, &VertexChannel::input) == 1;
    });
}

static std::array<size_t, 2> StridesOf(const std::vector<VertexChannel>& channels) {
    std::array<size_t, 2> strides = {};
    for (const VertexChannel& channel : channels) strides[channel.stream] += channel.GetBytes();
    return strides;
}

void VertexStreams::Resize() {
    const auto strides = StridesOf(channels);
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i].resize(strides[i] * count);
}

void VertexStreams::Arrange(std::vector<VertexChannel> newChannels, uint32_t newCount) {
    // Checked before anything is moved, so an error leaves the vertices as they were.
    if (!CanStore(newChannels)) throw std::invalid_argument("vertices cannot be stored like this");
    const VertexStreams old = std::exchange(*this, {});
    channels = std::move(newChannels);
    count = newCount;
    Resize();
    std::vector<float> values;
    for (const VertexChannel& channel : channels) {
        // Four numbers a vertex, with room for the larger count, because Read fills in the old
        // vertices even if fewer remain. Growing from 2 to 3 makes 12 values: Read sets the first
        // 8, and the loop below gives the last 4 their defaults.
        values.resize(size_t{4} * std::max(count, old.count));
        old.Read(channel.input, values.data(), 4);
        for (size_t i = size_t{4} * old.count; i < values.size(); ++i) values[i] = DefaultOf(channel.input, i % 4);
        Write(channel.input, values.data(), 4);
    }
}

std::span<const std::byte> VertexStreams::Restore(std::span<const std::byte> data) {
    // Count and channels must be set already. The channels are checked first, as StridesOf indexes
    // by stream, and the length before Resize, so that a wrong count allocates nothing.
    const bool isSound = CanStore(channels) && (StridesOf(channels)[0] + StridesOf(channels)[1]) * count <= data.size();
    if (!isSound) throw std::runtime_error("damaged mesh");
    Resize();
    for (auto& stream : bytes) {
        // Stream 0 comes first in the data, with stream 1 right behind it.
        if (!stream.empty()) std::memcpy(stream.data(), data.data(), stream.size());
        data = data.subspan(stream.size());
    }
    return data;
}

} // namespace Engine
