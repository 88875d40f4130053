#pragma once

#include "engine/ui/graphics/MeshEffects.h"
#include "engine/ui/text/Text.h"

namespace Engine::UI {

// On the text of an input field: shows the caret and what is selected, moves the text so that the caret stays in view, and leaves out what
// then stands beside the rectangle. Indices count UTF-16 units.
class TypedTextView : public BaseMeshEffect {
    ENGINE_TYPE(TypedTextView, BaseMeshEffect)

public:
    struct Range {
        int start = 0, end = 0;
        bool operator==(const Range&) const = default;
    };
    struct Marks {
        int caret = 0;
        bool hasCaret = false, isFollowed = false; // the caret may be off for a blink
        Range selected, unfinished;
        bool operator==(const Marks&) const = default;
    };

    void Show(const Marks& value);
    int FindIndex(const Vector2& local);      // nearest to a point of the rectangle
    int FindIndexBeside(int index, int rows); // in a row above (-1) or below
    Range FindRow(int index);                 // without the feed at its end

    void ModifyMesh(MeshBuilder& mesh) override;

private:
    Marks marks;
    Vector2 shift; // of the text, in pixels, like all that follows

    Text& GetText() const { return *GetComponent<Text>(); }
    const TextGenerator& Layout() const;
    void FollowCaret(const TextGenerator& layout);
    void AddBox(MeshBuilder& mesh, const Vector2& min, const Vector2& max, const Color& color) const;
    void AddBars(MeshBuilder& mesh, const TextGenerator& layout, Range range, float part, const Color& color) const;
    void AddShifted(MeshBuilder& mesh, const std::vector<UIVertex>& vertices, const std::vector<uint32_t>& indices) const;
};

} // namespace Engine::UI
