/*
 * Computes a repeating noise picture or volume, one pixel at a time, and hands it to the import. A
 * sample is a weighted sum of octaves, each blended from random values at the corners of the cells
 * around the pixel. These values are hashed from seed, octave and place instead of being stored,
 * so samples depend on nothing computed before, and the same parameters give the same noise.
 */
#include "builder/bakes/Bake.h"
#include "builder/importers/Picture.h"
#include "engine/object/text/Format.h"

#include <algorithm>
#include <cmath>

namespace Builder {

namespace {

// Noise from 0 to 1: random values at the corners of cells, smooth between them, in several sizes. It repeats without seams.
struct Noise {
    int size, depth, cells, octaves;
    uint32_t seed;

    static uint32_t Mix(uint32_t value) {
        // Shifts bind tighter than ^ here. Both factors are odd, so different inputs always give
        // different results; products wrap at 32 bits.
        value = (value ^ value >> 16) * 0x7FEB352D;
        value = (value ^ value >> 15) * 0x846CA68B;
        return value ^ value >> 16;
    }
    float Corner(int x, int y, int z, uint32_t octave) const {
        uint32_t mixed = Mix(seed + octave);
        // Mixing after each coordinate makes their order count, so (1, 2) and (2, 1) get unrelated
        // values.
        for (const int place : {x, y, z}) mixed = Mix(mixed + static_cast<uint32_t>(place));
        // Keeps the upper 24 bits, which a float holds exactly, so the result runs from 0 to 1
        // inclusive.
        return static_cast<float>(mixed >> 8) / 0xFFFFFF;
    }

    float At(int x, int y, int z) const {
        float sum = 0, weights = 0, weight = 1;
        // Each octave has twice the cells and half the weight. Three of them weigh 1 + 0.5 + 0.25
        // = 1.75, and dividing by that keeps the sum from 0 to 1.
        for (int octave = 0; octave < octaves; ++octave, weight /= 2) {
            sum += weight * Between(x, y, z, cells << octave, static_cast<uint32_t>(octave));
            weights += weight;
        }
        return sum / weights;
    }

private:
    struct Axis { // where a pixel lies among the cells
        int first, next;
        float share;

        Axis(int pixel, int pixels, int cells) {
            const float place = static_cast<float>(pixel) * static_cast<float>(cells) / static_cast<float>(pixels);
            // The wrap makes the edges meet: with 128 pixels and 8 cells, pixel 120 lies at 7.5,
            // between corners 7 and 0.
            first = static_cast<int>(place), next = (first + 1) % cells;
            share = place - static_cast<float>(first);
            // Flattens the curve at both ends, so no creases show at cell borders: 0.25 becomes
            // 0.15625, and 0.5 stays.
            share *= share * (3 - 2 * share);
        }
    };

    float Between(int x, int y, int z, int count, uint32_t octave) const {
        // A flat picture gets one cell in depth, where both corners are the same and the share is
        // 0.
        const Axis a(x, size, count), b(y, size, count), c(z, depth, depth > 1 ? count : 1);
        const auto row = [&](int j, int k) { return std::lerp(Corner(a.first, j, k, octave), Corner(a.next, j, k, octave), a.share); };
        const auto slice = [&](int k) { return std::lerp(row(b.first, k), row(b.next, k), b.share); };
        return std::lerp(slice(c.first), slice(c.next), c.share);
    }
};

uint8_t ToByte(float value) { return static_cast<uint8_t>(std::lround(255 * std::clamp(value, 0.0f, 1.0f))); }

} // namespace

// Makes clouds, mist and waves: a texture that repeats, or a volume. With `normals` it holds the slopes of the surface instead of its
// heights.
void BakeNoise(const Authored& parameters, Import& import) {
    const auto number = [&](const char* name, int otherwise, int most) {
        const Authored value = parameters[name];
        if (value->is_null()) return otherwise;
        if (value->is_number_integer() && *value >= 1 && *value <= most) return value->get<int>();
        value.Error(Format("expected a whole number from 1 to {0}", most));
        return otherwise;
    };
    Noise noise{number("size", 128, 2048), number("depth", 1, 256), number("cells", 8, 256), number("octaves", 3, 8),
                static_cast<uint32_t>(number("seed", 1, INT32_MAX))};
    const Authored normals = parameters["normals"];
    const bool isSlope = normals->is_boolean() && normals->get<bool>();

    Pixels pixels{noise.size, noise.size, noise.depth, {}};
    for (int z = 0; z < noise.depth; ++z)
        for (int row = noise.size; row-- > 0;) // the top one first
            for (int x = 0; x < noise.size; ++x) {
                const float height = noise.At(x, row, z);
                Vector3 color{height, height, height};
                if (isSlope) {
                    // Pixels per cell of the first octave, 16 by default. It turns the difference
                    // between pixels into one per cell, so slopes keep their strength at other
                    // sizes.
                    const float steps = static_cast<float>(noise.size) / static_cast<float>(noise.cells);
                    // The neighbours wrap, too, so slopes have no seam. Flat ground gives (0, 0,
                    // 1), stored as 128, 128, 255.
                    const Vector3 normal{(height - noise.At((x + 1) % noise.size, row, z)) * steps,
                                         (height - noise.At(x, (row + 1) % noise.size, z)) * steps, 1};
                    color = (Maths::Normalize(normal) + Vector3::one) / 2;
                }
                pixels.bytes.insert(pixels.bytes.end(), {ToByte(color.x), ToByte(color.y), ToByte(color.z), 255});
            }
    if (noise.depth > 1) return AddVolume(import, std::move(pixels), true);
    AddTexture(import, import.name, std::move(pixels), true);
}

} // namespace Builder
