/*
 * Keeps the look of graphics up to date with little work. Setters only set bits and put the
 * graphic on a waiting list; RebuildMarked later goes through that list, and Rebuild remakes the
 * mesh, the material and texture, or both, and tells the canvas. Layout marks go to
 * LayoutRebuilder instead. Tints and their fades need no rebuild: they change a colour beside the
 * mesh and only tell the canvas.
 */
#include "engine/ui/graphics/Graphic.h"

#include "engine/graphics/SharedMaterial.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>
#include <set>

namespace Engine::UI {

ENGINE_DESCRIBE(Graphic) {
    type.Field("color", &Graphic::color)
        .Field("material", &Graphic::material)
        .Field("raycastTarget", &Graphic::raycastTarget)
        .Requires<RectTransform>();
}

static std::vector<Ref<Graphic>> waiting; // marked ones

Material* Graphic::DefaultMaterial() {
    static SharedMaterial shared{"Vuk/UIDefault", "Default UI Material"};
    return shared.Get();
}

Canvas* Graphic::GetCanvas() const { return Canvas::Of(*this); }

Material* Graphic::GetMaterial() const { return material ? material.Get() : DefaultMaterial(); }

void Graphic::SetMaterial(Material* value) {
    if (material == value) return;
    material = value;
    MarkMaterial();
}

void Graphic::SetColor(const Color& value) {
    if (color == value) return;
    color = value;
    MarkVertices();
}

void Graphic::FillMesh(MeshBuilder& mesh) {
    const Rect rect = GetRectTransform()->GetRect();
    mesh.AddQuad(rect.GetMin(), rect.GetMax(), {0, 0}, {1, 1}, color);
}

// The modifiers form a chain in the order of the components, each getting what the one before
// returned. Masking comes last, so it works on the final material: a Mask on this object may
// supply its own, otherwise the masks above apply.
Material* Graphic::MaterialForDrawing() {
    Material* made = GetMaterial();
    for (const Ref<Component>& component : sceneObject->Components())
        if (auto* modifier = Cast<IMaterialModifier>(component.Get())) made = modifier->ModifyMaterial(made);
    if (!made) return nullptr;
    auto* mask = GetComponent<Mask>();
    Material* start = mask ? mask->StartMaterial(*made) : nullptr;
    return start ? start : MaskedMaterial(*made);
}

bool Graphic::Raycast(const Vector2& screen, Camera* camera) {
    if (!IsActive() || !IsRaycastValid(screen, camera) || !CanvasGroup::BlocksRaycasts(*this)) return false;
    // A filter on this object or on an ancestor can refuse the hit. A canvas that leaves the rect
    // masks ends the climb, but only after the filters on its own object were asked.
    for (const Transform* ancestor = transform; ancestor; ancestor = ancestor->GetParent()) {
        for (IRaycastFilter* filter : ancestor->GetComponents<IRaycastFilter>())
            if (!filter->IsRaycastLocationValid(screen, camera)) return false;
        const auto* canvas = ancestor->GetComponent<Canvas>();
        if (canvas && canvas->LeavesRectMasks()) break; // what is seen beyond them can be hit there
    }
    return true;
}

// Marks.

void Graphic::Mark(Part part) {
    // Only the first mark joins the list, so marking vertices and surface (1 | 2 = 3) queues the
    // graphic once.
    if (!marked) waiting.push_back(this);
    marked |= part;
}

void Graphic::MarkLayout() {
    if (RectTransform* rectangle = GetRectTransform()) LayoutRebuilder::Mark(*rectangle);
}

void Graphic::MarkAll() {
    MarkVertices();
    MarkMaterial();
    MarkLayout();
}

bool Graphic::TellCanvas() const {
    const Canvas* canvas = GetCanvas();
    if (canvas) canvas->GetContent().MarkPicture(*this);
    return canvas;
}

// Scripts may make a widget before its screen. So this waits for a second, of which a long frame is only a small part.
Routine Graphic::WarnOfMissingCanvas() {
    static std::set<std::string> told; // names of the topmost objects
    // A frame counts for 0.05 seconds at most, so about 20 frames or more pass before the check,
    // even if loading makes some of them very long.
    for (float left = 1; left > 0; left -= std::min(Time::GetUnscaledDeltaTime(), 0.05f)) co_await NextFrame();
    const std::string& top = transform->GetRoot()->GetName();
    // All is checked again, as the graphic may have been hidden or put on a canvas during the
    // wait. Only one warning comes for each name of a topmost object.
    if (IsActive() && !mesh.IsEmpty() && !GetCanvas() && told.insert(top).second)
        Debug::LogWarning("[Canvas]nobody sees " + GetName() + ", as there is no Canvas from it up to " + top +
                              ": add { \"Canvas\": {} } to the top of the screen",
                          this);
}

void Graphic::Rebuild() {
    // The marks are taken before the work, so that one set by a modifier meanwhile queues the
    // graphic anew. An inactive graphic loses its marks here, which does no harm, as OnEnable sets
    // them again.
    const int parts = std::exchange(marked, uint8_t{0});
    if (!parts || !IsActive() || !GetRectTransform()) return;
    if (parts & Vertices) {
        static MeshBuilder builder;
        builder.Clear();
        // Without a picture of its own the builder stays empty, but the modifiers still run and
        // may add to it.
        if (HasPicture()) FillMesh(builder);
        for (const Ref<Component>& component : sceneObject->Components())
            if (auto* modifier = Cast<IMeshModifier>(component.Get())) modifier->ModifyMesh(builder);
        mesh.Take(builder);
    }
    if (parts & Surface) {
        drawn = MaterialForDrawing();
        texture = MainTexture();
    }
    // Only a graphic that has never been on a canvas starts the warning; one taken off its canvas
    // later stays quiet.
    if (TellCanvas())
        wasOnCanvas = true;
    else if (!wasOnCanvas && parts & Surface)
        StartRoutine(WarnOfMissingCanvas());
}

void Graphic::RebuildMarked() {
    static std::vector<Ref<Graphic>> now; // takes turns with the other list: what is marked from here on waits
    std::swap(now, waiting);
    for (const Ref<Graphic>& graphic : now) {
        if (!graphic) continue;
        Debug::Guard(*graphic, "Rebuild", [&] { graphic->Rebuild(); });
    }
    now.clear();
}

void Graphic::OnEnable() {
    if (Canvas* canvas = GetCanvas()) canvas->MarkHierarchy(nullptr);
    MarkAll();
}

void Graphic::OnDisable() {
    depth = -1;
    // The MarkAll in OnEnable leads to MainTexture being asked again.
    texture = nullptr; // it may be unloaded meanwhile
    if (Canvas* canvas = GetCanvas()) canvas->MarkHierarchy(nullptr);
    MarkLayout();
}

// Fades.

std::vector<Graphic::Fade> Graphic::fades;

void Graphic::SetTint(const Color& value) {
    tint = value;
    TellCanvas();
}

void Graphic::FadeTint(const Color& to, float seconds) {
    // At most one fade runs for a graphic. A new one replaces the old and starts from the tint
    // reached so far, so the colour doesn't jump.
    std::erase_if(fades, [this](const Fade& fade) { return fade.graphic == this; });
    if (seconds <= 0)
        SetTint(to);
    else if (tint != to)
        fades.push_back({this, tint, to, 0, seconds});
}

void Graphic::StepFades() {
    for (size_t i = 0; i < fades.size(); ++i) {
        Fade& fade = fades[i];
        if (!fade.graphic) continue;
        // A fade of 0.2 seconds is at a quarter after 0.05. Finished ones are erased only after
        // the loop, which keeps its indices valid.
        fade.passed += Time::GetUnscaledDeltaTime();
        fade.graphic->SetTint(Maths::Lerp(fade.from, fade.to, fade.passed / fade.seconds));
    }
    std::erase_if(fades, [](const Fade& fade) { return !fade.graphic || fade.passed >= fade.seconds; });
}

} // namespace Engine::UI
