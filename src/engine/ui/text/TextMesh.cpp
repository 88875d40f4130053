/*
 * Lays a text out as a flat object in the world and draws it as one triangle strip. `Update` turns
 * the public members into settings, lets the generator measure and lay out, and derives the box
 * from the size. `Build` then copies the finished quads into the frame's vertices, and
 * `GetGeometry` hands out that run, so a layout has to come before both.
 */
#include "engine/ui/text/TextMesh.h"

#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/scene/Frustum.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace Engine {

ENGINE_DESCRIBE(TextMesh) {
    type.Field("text", &TextMesh::text)
        .Field("font", &TextMesh::font)
        .Field("fontSize", &TextMesh::fontSize)
        .Field("offsetZ", &TextMesh::offsetZ)
        .Field("alignment", &TextMesh::alignment)
        .Field("anchor", &TextMesh::anchor)
        .Field("lineSpacing", &TextMesh::lineSpacing)
        .Field("color", &TextMesh::color);
}

TextMesh::TextMesh() : Renderer(true), font(Font::BuiltIn()) {}

void TextMesh::OnEnable() {
    if (GetSharedMaterials().empty()) SetSharedMaterial(UI::Graphic::DefaultMaterial());
    Renderer::OnEnable();
    Update();
}

void TextMesh::UpdateAll() {
    // Inactive objects are passed over. They catch up in `OnEnable`, which lays out by itself.
    for (Object* object : StaticType().objects) {
        auto& mesh = static_cast<TextMesh&>(*object);
        if (mesh.sceneObject && mesh.GetEnabled() && mesh.sceneObject->IsActiveInHierarchy()) mesh.Update();
    }
}

// The rectangle is as large as the text, so that the anchor is its pivot.
void TextMesh::Update() {
    TextSettings settings{.font = font,
                          .fontSize = fontSize > 0 ? fontSize : UiNumbers::textMeshFontSize,
                          .color = color,
                          .lineSpacing = lineSpacing,
                          .alignment = static_cast<TextAnchor>(alignment), // in the uppermost row
                          .wrap = false,
                          .truncate = false,
                          .quads = GlyphQuads::VisibleOnly};
    // Measured first, as the size becomes the rectangle. The alignment then only shifts shorter
    // rows against the widest one.
    settings.extents = generator.GetPreferredSize(text, settings);
    settings.pivot = {PartsOf(anchor).x, 1 - PartsOf(anchor).y};
    generator.Populate(text, settings);
    // `corner` is the bottom left. With a pivot of (0, 1), a text of 200 x 40 pixels starts at (0,
    // -40) and hangs below the object.
    const Vector2 size = settings.extents * UiNumbers::textMeshPixel, corner = Maths::Scale(size, settings.pivot) * -1;
    const Bounds now = Bounds::FromMinMax({corner.x, corner.y, offsetZ}, {corner.x + size.x, corner.y + size.y, offsetZ});
    if (box == now) return;
    box = now;
    BoundsChanged();
}

Bounds TextMesh::ComputeBounds() const { return Move(box, transform->LocalToWorld()); }

// One strip, in which the way from each quad to the next has no area.
void TextMesh::Build(const View&) {
    static const int mainTexture = ShaderNames::Id("_MainTex");
    // Without quads `run` keeps an old value. `GetGeometry` makes the same check and so does not
    // use it.
    if (!GetVertexCount()) return;
    own.SetTexture(mainTexture, &font->GetAtlas());
    const float vScale = font->GetAtlas().GetVScale();
    run = FrameVertices::Add(GetVertexCount());
    FrameVertex* vertex = FrameVertices::At(run);
    // Top left and bottom right are doubled: 0 0 1 3 2 2. Only 0 1 3 and 1 3 2 have an area. Six
    // vertices are an even number, so each quad starts with the same winding.
    for (size_t quad = 0; quad < static_cast<size_t>(generator.characterCountVisible); ++quad)
        for (const size_t corner : {0, 0, 1, 3, 2, 2}) {
            const UIVertex& from = generator.vertices[4 * quad + corner];
            const Vector3 position = from.position * UiNumbers::textMeshPixel;
            *vertex = {{position.x, position.y, offsetZ}, Vector3::back};
            vertex->color = from.color;
            vertex->uv0 = {from.uv0.x, from.uv0.y * vScale};
            ++vertex;
        }
}

Geometry TextMesh::GetGeometry(int) { return GetVertexCount() ? FrameVertices::Strip(run, GetVertexCount()) : Geometry(); }

} // namespace Engine
