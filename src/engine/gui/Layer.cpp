/*
 * Collects coloured, textured rectangles and draws those of several layers over the screen. Add
 * clips a rectangle and stores its four corners, counting neighbours with the same texture in one
 * run. Show copies the corners to FrameQuads, uploads them and submits one draw for each run, in
 * the order of adding, so that later ones lie on top.
 */
#include "engine/gui/Layer.h"

#include "engine/graphics/SharedMaterial.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <algorithm>

namespace Engine::Gui {

void Layer::Clear() {
    corners.clear();
    runs.clear();
}

void Layer::Add(const Rect& place, const Rect& uv, const Color& color, Texture& texture, const Rect& clip) {
    const Vector2 min = {std::max(place.x, clip.x), std::max(place.y, clip.y)};
    const Vector2 max = {std::min(place.GetXMax(), clip.GetXMax()), std::min(place.GetYMax(), clip.GetYMax())};
    // This also keeps rectangles without width or height from the divisions below.
    if (min.x >= max.x || min.y >= max.y || color.a <= 0) return;
    // A clip cuts the texture along with the rectangle: with a quarter cut off on the left, u
    // starts a quarter further in. v runs the other way, as y counts downwards and uv upwards.
    const auto u = [&](float x) { return uv.x + uv.width * (x - place.x) / place.width; };
    const auto v = [&](float y) { return uv.GetYMax() - uv.height * (y - place.y) / place.height; };
    const Color32 bytes = color;
    corners.push_back({{min.x, max.y, 0}, bytes, {u(min.x), v(max.y)}});
    corners.push_back({{min.x, min.y, 0}, bytes, {u(min.x), v(min.y)}});
    corners.push_back({{max.x, min.y, 0}, bytes, {u(max.x), v(min.y)}});
    corners.push_back({{max.x, max.y, 0}, bytes, {u(max.x), v(max.y)}});
    if (runs.empty() || runs.back().texture.Address() != &texture) runs.push_back({&texture, 0});
    ++runs.back().count;
}

void Layer::Show(std::span<const Layer* const> layers) {
    static SharedMaterial shared{"Vuk/UIDefault", "Developer GUI"};
    static const int mainTexture = ShaderNames::Id("_MainTex");
    Material* material = shared.Get();
    if (!material) return;
    struct Part {
        uint32_t run, count;
        ShaderValues own;
    };
    std::vector<Part> parts;
    RenderTexture& screen = Device::Screen();
    const auto height = static_cast<float>(screen.height);
    for (const Layer* layer : layers) {
        const QuadCorner* from = layer->corners.data();
        for (const Run& run : layer->runs) {
            Part& part = parts.emplace_back(Part{FrameQuads::Add(run.count), run.count, {}});
            part.own.SetTexture(mainTexture, run.texture.Get());
            const auto* glyphs = Cast<GlyphAtlas>(run.texture.Get());
            const float vScale = glyphs ? glyphs->GetVScale() : 1;
            QuadCorner* to = FrameQuads::At(part.run);
            // `from` runs on through the whole layer, as its runs lie one after another with four
            // corners to each rectangle.
            for (const QuadCorner* end = from + 4 * run.count; from < end; ++from, ++to) {
                *to = *from;
                // The projection below has 0 at the bottom: 100 from the top of a screen 1080 high
                // becomes 980.
                to->position.y = height - to->position.y;
                to->uv.y *= vScale;
            }
        }
    }
    if (parts.empty()) return;
    FrameQuads::Upload();
    const ObjectRecord object;
    std::vector<Draw> draws;
    // The draws keep pointers into `parts`, so it must not grow between here and Submit.
    for (const Part& part : parts)
        draws.push_back({.pass = material->GetShader()->GetPass(0),
                         .geometry = FrameQuads::Of(part.run, part.count),
                         .objects = {&object, 1},
                         .own = &part.own,
                         .material = &material->GetValues(),
                         .depthTest = 8}); // over everything
    Device::SetTarget({.color = &screen, .depth = &screen});
    Device::SetViewProjection(Matrix4x4::Scale({1, 1, -1}), Matrix4x4::Ortho(0, static_cast<float>(screen.width), 0, height, -1, 1));
    Device::Submit(draws);
}

} // namespace Engine::Gui
