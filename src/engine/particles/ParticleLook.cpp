/*
 * Samples size and colour over a particle's life into tables, then uses them to build one quad of
 * four corners per particle. `Read` must run before the lookups and again whenever the settings
 * change. Each table has two rows, for a share of 0 and of 1, and a particle's own share blends
 * between them.
 */
#include "engine/particles/ParticleLook.h"

#include "engine/graphics/geometry/FrameQuads.h"

#include <algorithm>

namespace Engine {

static bool IsBetweenTwo(MinMaxMode mode) { return mode == MinMaxMode::TwoCurves || mode == MinMaxMode::TwoConstants; }

void ParticleLook::Read(const SizeOverLifetime& size, const ColorOverLifetime& color) {
    // Lets the lookups skip the second row when both would be equal.
    hasTwoSizes = size.enabled && IsBetweenTwo(size.size.mode);
    hasTwoColors = color.enabled && IsBetweenTwo(color.color.mode);
    for (size_t end = 0; end < 2; ++end)
        for (size_t i = 0; i <= steps; ++i) {
            const float life = static_cast<float>(i) / steps, share = static_cast<float>(end);
            // A disabled module leaves a neutral factor, 1 or white, so the lookups need no check
            // for it.
            sizes[end][i] = size.enabled ? size.size.Evaluate(life, share) : 1;
            colors[end][i] = color.enabled ? color.color.Evaluate(life, share) : Color::white;
        }
}

// Bounds the size factor for any share from 0 to 1, since blending stays between the entries.
float ParticleLook::GetLargestFactor() const { return std::max(*std::ranges::max_element(sizes[0]), *std::ranges::max_element(sizes[1])); }

float ParticleLook::SizeAt(float life, float share) const {
    const float step = life * steps;
    // Splits the life into an entry and the way to the next: with 10 steps, 0.27 is entry 2 and
    // part 0.7. The next entry is read even when the part is 0.
    const auto before = static_cast<size_t>(static_cast<int>(step));
    const float part = step - static_cast<float>(before);
    const auto at = [&](const auto& table) { return table[before] + (table[before + 1] - table[before]) * part; };
    const float size = at(sizes[0]);
    return hasTwoSizes ? size + (at(sizes[1]) - size) * share : size;
}

Color32 ParticleLook::ColorAt(float life, float share) const {
    // Colours take the nearest entry without blending over time: with 10 steps, 0.27 gives entry
    // 3.
    const auto step = static_cast<size_t>(life * steps + 0.5f);
    if (!hasTwoColors) return colors[0][step];
    return Maths::Lerp(Color(colors[0][step]), Color(colors[1][step]), share);
}

static Color32 Multiply(const Color32& a, const Color32& b) {
    // Adding 127 rounds to the nearest instead of down, and 255 leaves the other factor as it is.
    const auto part = [](uint8_t x, uint8_t y) { return static_cast<uint8_t>((x * y + 127) / 255); };
    return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a)};
}

// `corners` needs room for four times the particle count. The matrix moves the middle but does not
// scale the quad, whose size comes from the particle and the table alone.
void ParticleLook::FillQuads(const Particles& particles, const Matrix4x4& toWorld, const Plane& plane, QuadCorner* corners) const {
    const float *x = particles.At(Particles::Position), *y = particles.At(Particles::Position + 1),
                *z = particles.At(Particles::Position + 2), *life = particles.At(Particles::Life), *start = particles.At(Particles::Size),
                *share = particles.At(Particles::Share);
    // Half diagonals, so that the sides of the quad are as long as `size` when the plane's vectors
    // have length 1.
    const Vector3 toUpperRight = (plane.right + plane.up) / 2, toUpperLeft = (plane.up - plane.right) / 2;
    for (size_t i = 0; i < particles.GetCount(); ++i, corners += 4) {
        const Vector3 middle = toWorld.MultiplyPoint3x4({x[i], y[i], z[i]});
        const float size = start[i] * SizeAt(life[i], share[i]);
        const Color32 color = Multiply(particles.Colors()[i], ColorAt(life[i], share[i]));
        const Vector3 a = toUpperRight * size, b = toUpperLeft * size;
        // Goes round from lower left over upper left and upper right to lower right, with texture
        // coordinates to match.
        corners[0] = {middle - a, color, {0, 0}};
        corners[1] = {middle + b, color, {0, 1}};
        corners[2] = {middle + a, color, {1, 1}};
        corners[3] = {middle - b, color, {1, 0}};
    }
}

} // namespace Engine
