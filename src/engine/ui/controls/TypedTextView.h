#pragma once

#include "engine/ui/graphics/MeshEffects.h"
#include "engine/ui/text/Text.h"
#include "engine/ui/text/TextPlaces.h"

namespace Engine::UI {

// On the text of an input field: shows the caret and what is selected, moves the text so that the caret stays in view, and leaves out what
// then stands beside the rectangle. Indices count UTF-16 units.
class TypedTextView : public BaseMeshEffect {
    ENGINE_TYPE(TypedTextView, BaseMeshEffect)

public:
    struct Marks {
        int caret = 0;
        bool hasCaret = false, isFollowed = false; // the caret may be off for a blink
        TextRange selected, unfinished;
        bool operator==(const Marks&) const = default;
    };

    void Show(const Marks& value);
    int FindIndex(const Vector2& local); // nearest to a point of the rectangle
    const TextGenerator& Layout() const;

    void ModifyMesh(MeshBuilder& mesh) override;

private:
    Marks marks;
    Vector2 shift; // of the text, in pixels, like all that follows

    Text& GetText() const;
    void FollowCaret(const TextGenerator& layout);
    void AddBox(MeshBuilder& mesh, const Vector2& min, const Vector2& max, const Color& color) const;
    void AddBars(MeshBuilder& mesh, const TextGenerator& layout, TextRange range, float part, const Color& color) const;
    void AddShifted(MeshBuilder& mesh, const std::vector<UIVertex>& vertices, const std::vector<uint32_t>& indices) const;
};

} // namespace Engine::UI
