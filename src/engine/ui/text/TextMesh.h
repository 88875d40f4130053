#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/ui/text/TextGenerator.h"

namespace Engine {

enum class TextAlignment { Left = 0, Center = 1, Right = 2 };
ENGINE_ENUM(TextAlignment, Left, Center, Right)

// A text in the world, in the object's xy plane. Its front is on the side of -z.
class TextMesh : public Renderer {
    ENGINE_TYPE(TextMesh, Renderer)

public:
    std::string text;
    Ref<Font> font;
    int fontSize = 0;  // 0: a middling one
    float offsetZ = 0; // along the object's z
    TextAlignment alignment = TextAlignment::Left;
    TextAnchor anchor = TextAnchor::UpperLeft; // the point of the text that lies on the object
    float lineSpacing = 1;
    Color color = Color::white;

    TextMesh(); // in the built-in font

    static void UpdateAll(); // before pictures are made: follows the members above

private:
    TextGenerator generator;
    Bounds box; // in the object's space
    uint32_t run = 0;

    void Update();
    void OnEnable() override;
    Bounds ComputeBounds() const override;
    void Build(const View&) override;
    Geometry GetGeometry(int) override;
    uint32_t GetVertexCount() const { return static_cast<uint32_t>(generator.characterCountVisible) * 6; }
};

} // namespace Engine
