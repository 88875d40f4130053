#pragma once

#include "engine/ui/graphics/MeshEffects.h"

namespace Kestrom {

// Rewrites the triangles of the graphic beside it: three vertices each, six a quad. Whoever changes a field at run time calls
// `MarkVertices`.
class StreamEffect : public UI::BaseMeshEffect {
    ENGINE_TYPE(StreamEffect, UI::BaseMeshEffect)

public:
    void ModifyMesh(UI::MeshBuilder& mesh) final;

protected:
    using Stream = std::vector<UIVertex>;

    virtual bool Modify(Stream& stream) = 0; // false: the graphic keeps its own

    // The part of a length that lies before a position. 0 if there is no length, as boxes may be flat.
    static float PartOf(float position, float length) { return length != 0 ? position / length : 0; }
    static Rect BoxAround(std::span<const UIVertex> vertices);
    Rect OwnBox() const;
    bool HasLooks() const; // by the `UIMaterialEffect` beside it

    // Adds a copy of the picture in one colour, without overlays and carved edges. For that it repeats the vertices from `first` on at the
    // end, and turns the old ones into the layer. So the next layer begins with the repeated ones, and the untouched picture ends up
    // on top.
    template <class Move> void AddLayer(Stream& stream, size_t first, const Color32& color, bool useGraphicAlpha, Move move) const {
        const size_t end = stream.size();
        const bool hasLooks = HasLooks();
        stream.resize(2 * end - first);
        for (size_t i = first; i < end; ++i) {
            stream[i + end - first] = stream[i];
            UIVertex& vertex = stream[i];
            move(vertex.position);
            vertex.color = WithAlpha(color, vertex.color, useGraphicAlpha);
            if (hasLooks) vertex.uv1 = {};
        }
    }
    static Color32 WithAlpha(Color32 color, const Color32& graphic, bool useGraphicAlpha) {
        if (useGraphicAlpha) color.a = static_cast<uint8_t>(color.a * graphic.a / 255);
        return color;
    }
};

} // namespace Kestrom
