#pragma once

#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/graphics/CanvasMesh.h"
#include "engine/ui/graphics/Interfaces.h"
#include "engine/ui/graphics/UIBehaviour.h"
#include "engine/ui/layout/ILayout.h"

namespace Engine {
class Canvas;
class CanvasContent;
class Material;
class Texture;
} // namespace Engine

namespace Engine::UI {

// Something to see on a canvas. Marks only note what must be made again; that happens once a frame, after all scripts.
class Graphic : public EventSystems::UIBehaviour, public ILayoutElement {
    ENGINE_TYPE(Graphic, EventSystems::UIBehaviour)

public:
    bool raycastTarget = true; // can be hit

    const Color& GetColor() const { return color; }
    void SetColor(const Color& value);
    virtual Material* GetMaterial() const; // the default one if none is set
    virtual void SetMaterial(Material* value);
    static Material* DefaultMaterial(); // shared by all
    Canvas* GetCanvas() const;
    int GetDepth() const { return depth; } // the place on its canvas; -1 while it is not shown

    virtual Texture* MainTexture() { return nullptr; } // null: white
    virtual bool HasPicture() const { return true; }   // of its own; false: it fills no mesh
    virtual void FillMesh(MeshBuilder& mesh);          // the whole rectangle
    virtual void SetNativeSize() {}
    virtual bool IsRaycastValid(const Vector2& /*screen*/, Camera*) { return true; } // within the rectangle
    virtual bool SnapsToPixels() const { return false; }                             // as glyphs must
    Material* MaterialForDrawing();                                                  // after all modifiers on this object
    // Whether this, the filters and the groups above let a hit through.
    bool Raycast(const Vector2& screen, Camera* camera);

    void MarkVertices() { Mark(Vertices); }
    void MarkMaterial() { Mark(Surface); }
    void MarkLayout();
    virtual void MarkAll();
    void Rebuild(); // what is marked, at once

    void FadeTint(const Color& to, float seconds); // a colour over all others; real time
    const Color& GetTint() const { return tint; }

    static void RebuildMarked();
    static void StepFades();

protected:
    virtual Material* MaskedMaterial(Material& base) { return &base; } // that the masks above cut
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { MarkAll(); }
    bool TellCanvas() const; // it must draw this again; false: there is none

private:
    friend class Engine::CanvasContent;
    enum Part : uint8_t { Vertices = 1, Surface = 2 };
    struct Fade {
        Ref<Graphic> graphic;
        Color from, to;
        float passed, seconds;
    };
    static std::vector<Fade> fades;

    Color color = Color::white, tint = Color::white;
    Ref<Material> material;
    int depth = -1;
    uint8_t marked = 0;
    bool wasOnCanvas = false; // if not, that may be a mistake
    CanvasMesh mesh;
    Ref<Material> drawn; // for the finished mesh
    Ref<Texture> texture;

    void Mark(Part part);
    void SetTint(const Color& value);
    Routine WarnOfMissingCanvas();
};

} // namespace Engine::UI
