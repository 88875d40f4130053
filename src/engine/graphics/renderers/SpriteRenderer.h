#pragma once

#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

// A sprite in the object's xy plane. Its front is on the side of -z.
class SpriteRenderer : public Renderer {
    ENGINE_TYPE(SpriteRenderer, Renderer)

public:
    Color color = Color::white;
    bool flipX = false, flipY = false;

    SpriteRenderer() : Renderer(true) {}

    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* value) { sprite = value, kept = Sprite::keep(value); }
    Vector2 GetSize() const { return size != Vector2::zero || !sprite ? size : sprite->GetSize(); }
    void SetSize(const Vector2& newSize) { size = newSize; } // zero: the sprite's own

private:
    Ref<Sprite> sprite;
    Ref<Sys::Object> kept; // as long as `sprite` is shown
    Vector2 size;
    uint32_t run = 0;

    void OnEnable() override;
    Bounds ComputeBounds() const override;
    std::array<Vector2, 4> Corners() const;
    void Build(const View&) override;
    Geometry GetGeometry(int) override;
};

} // namespace Engine
