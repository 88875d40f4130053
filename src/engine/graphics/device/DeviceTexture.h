#pragma once

#include "engine/graphics/device/PixelFormat.h"
#include "engine/object/maths/Color.h"

#include <utility>
#include <vector>

namespace Engine {

// A texture on the card.
class DeviceTexture {
public:
    // How it is read; the numbers are those of `FilterMode` and `TextureWrapMode`.
    struct Sampling {
        int filter = -1, wrap = -1, aniso = 1;
        float bias = 0;
        bool operator==(const Sampling&) const = default;
    };
    struct Box {
        int x = 0, y = 0, z = 0, width = 1, height = 1, depth = 1;
    };

    DeviceTexture() = default;
    DeviceTexture(DeviceTexture&& other) noexcept { *this = std::move(other); }
    DeviceTexture& operator=(DeviceTexture&& other) noexcept;
    ~DeviceTexture() { Release(); }

    // `target` is OpenGL's kind of texture; slices of an array or volume lie in `depth`.
    void Create(unsigned target, const PixelFormat& format, int width, int height, int depth, int levels, bool isCompared = false);
    void Release();
    void Write(int level, const Box& box, const void* pixels); // faces of cube maps: `box.z`
    std::vector<Color> Read(int level, const Box& box) const;  // of one slice; waits for the card. Depth cannot be read
    void MakeLevels();
    void SetSampling(const Sampling& wanted) {
        if (!(wanted == sampling)) ApplySampling(wanted);
    }

    unsigned Handle() const { return handle; }
    unsigned Target() const { return target; }
    int Levels() const { return levels; }
    const PixelFormat& Format() const { return *format; }
    bool IsCompared() const { return isCompared; } // for `sampler2DShadow`
    explicit operator bool() const { return handle != 0; }

    // Raised whenever a texture is created or released, so that cached frame buffers are looked up again.
    static inline uint64_t changes = 1;

private:
    const PixelFormat* format = nullptr;
    unsigned handle = 0, target = 0;
    int levels = 0;
    size_t bytes = 0;
    bool isCompared = false;
    Sampling sampling;

    void ApplySampling(const Sampling& wanted);
};

} // namespace Engine
