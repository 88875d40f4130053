/*
 * Collects the bone matrices of a frame in one list and copies them into a texture of floats, row
 * by row. Callers reserve a range, fill it through its pointer and then upload, which also binds
 * the texture for the shaders. The end of the frame empties the list, so numbers from one frame
 * mean nothing in the next.
 */
#include "engine/graphics/geometry/BonePalettes.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/DeviceTexture.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/jobs/NativeList.h"
#include "engine/object/ForGood.h"

#include <bit>

namespace Engine {

namespace {

constexpr size_t rowSize = 256; // matrices, of three pixels each; as the shaders' prelude has it
NativeList<BoneMatrix> matrices;
size_t uploaded = 0;

struct Rows {
    DeviceTexture onCard;
    size_t count = 0;
};
// Used in turn, so that writing one never waits for frames that the card still draws.
auto& textures = ForGood<std::array<Rows, 3>>();

} // namespace

uint32_t BonePalettes::Add(size_t bones) {
    matrices.Extend(bones);
    return static_cast<uint32_t>(matrices.size() - bones);
}

BoneMatrix* BonePalettes::At(uint32_t first) { return matrices.data() + first; }

void BonePalettes::Upload() {
    if (uploaded == matrices.size()) return;
    Rows& texture = textures[StreamBuffer::frame % textures.size()];
    const size_t whole = matrices.size() / rowSize, rest = matrices.size() % rowSize;
    // The last row may be partly filled, hence `whole + 1`: 600 matrices fill 2 rows and 88 places
    // of a third, which makes a texture of 4 rows. The new texture lacks what was written earlier
    // in the frame, so all is written again.
    if (whole >= texture.count) {
        texture.count = std::bit_ceil(whole + 1); // some drivers compile shaders once more for other heights
        texture.onCard.Create(GL_TEXTURE_2D, PixelFormat::Of(TextureFormat::RGBAFloat), 3 * rowSize, static_cast<int>(texture.count), 1, 1);
        texture.onCard.SetSampling({.filter = 0, .wrap = 1});
        uploaded = 0;
    }
    const auto write = [&](size_t row, size_t rows, size_t count) {
        const DeviceTexture::Box box{.y = static_cast<int>(row), .width = static_cast<int>(3 * count), .height = static_cast<int>(rows)};
        if (rows) texture.onCard.Write(0, box, matrices.data() + row * rowSize);
    };
    // Rounds down to the start of a row, so a row that was partly filled last time is written
    // again from its beginning.
    const size_t first = uploaded / rowSize;
    write(first, whole - first, rowSize);
    write(whole, rest ? 1 : 0, rest);
    uploaded = matrices.size();
    CardState::BindTexture(CardState::bonesUnit, GL_TEXTURE_2D, texture.onCard.Handle());
}

void BonePalettes::EndFrame() {
    matrices.Clear();
    uploaded = 0;
    ++round;
}

} // namespace Engine
