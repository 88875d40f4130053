/*
 * Shows an animated figure as a graphic of the UI. `Initialize` makes the play state and the
 * figure together, and `Clear` drops them together. Each frame moves the state and applies it to
 * the figure's pose, then marks the vertices, and `FillMesh` turns the pose into one quad for each
 * visible slot. Without a state nothing is moved or drawn.
 */
#include "engine/skeleton/SkeletonGraphic.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/graphics/MeshBuilder.h"

namespace Skeleton::Engine {

ENGINE_DESCRIBE(SkeletonGraphic) {
    type.Field("skeletonDataAsset", &SkeletonGraphic::skeletonDataAsset)
        .Field("startingAnimation", &SkeletonGraphic::startingAnimation)
        .Field("startingLoop", &SkeletonGraphic::startingLoop)
        .Field("timeScale", &SkeletonGraphic::timeScale)
        .Field("unscaledTime", &SkeletonGraphic::unscaledTime);
}

void SkeletonGraphic::Initialize(bool overwrite) {
    // A script may have asked for the state before creation, so a state that exists is kept, with
    // the animations set on it.
    if (IsValid() && !overwrite) return;
    // Comes before the checks, so without an asset, or with several textures, the graphic ends up
    // empty and does not go on showing the old figure.
    Clear();
    if (!skeletonDataAsset) return;
    if (!skeletonDataAsset->HasOneTexture())
        return Debug::LogError("[SkeletonGraphic]Initialize, the pictures of " + skeletonDataAsset->name + " do not lie in one texture",
                               this);
    state = New<AnimationState>(skeletonDataAsset.Get());
    figure = New<Figure>();
    try {
        // An unknown name is only logged, and the figure then stands at rest.
        if (!startingAnimation.empty()) state->SetAnimation(0, startingAnimation, startingLoop);
    } catch (const std::invalid_argument& error) {
        Debug::LogError("[SkeletonGraphic]Initialize, " + std::string(error.what()), this);
    }
    // A new figure has no bones or slots until this fills them, and the mesh may be wanted before
    // the first update. It does not mark entries as shown, so the first frame still shows their
    // start.
    state->ShowOn(figure->pose);
    MarkAll();
}

void SkeletonGraphic::Clear() {
    // Others may still hold the state, so its calls and listeners are dropped now and not left
    // until it goes.
    if (state) state->Release();
    state = nullptr;
    figure = nullptr;
    MarkAll();
}

void SkeletonGraphic::Update() {
    if (!IsValid()) return;
    state->UpdateFrame((unscaledTime ? Time::GetUnscaledDeltaTime() : Time::GetDeltaTime()) * timeScale);
    // A listener may clear or rebuild this graphic from in here. `Apply` holds the state itself
    // and is done with the figure before its first call.
    state->Apply(*figure);
}

void SkeletonGraphic::Update(float seconds) {
    if (!IsValid()) return;
    state->Update(seconds * timeScale);
    state->Apply(*figure);
}

void SkeletonGraphic::OnLateFrame() {
    if (IsValid()) LateUpdate();
}

// Drops the calls that its listeners have not received yet.
void SkeletonGraphic::OnDisable() {
    // If a listener disables the graphic, this also ends the loop of calls in the `Apply` that is
    // still running.
    if (state) state->DropCalls();
    MaskableGraphic::OnDisable();
}

// The mesh.

Texture* SkeletonGraphic::MainTexture() { return IsValid() ? state->GetData()->GetTexture() : nullptr; }

namespace {

// Where something stands on the canvas: its middle, and what a unit along its own axes is there.
struct Place {
    Vector2 middle, right = {1, 0}, up = {0, 1};

    Vector2 At(const Vector2& point) const { return middle + right * point.x + up * point.y; }
    // The point is measured along the outer axes, with their scale; the new scale stretches only
    // the new axes. Inside plain axes, 90 degrees and a scale of {2, 3} give right = {0, 2} and up
    // = {-3, 0}.
    Place Inside(const Vector2& point, float rotation, const Vector2& scale) const {
        const float angle = rotation * Maths::degreesToRadians, c = std::cos(angle), s = std::sin(angle);
        return {At(point), (right * c + up * s) * scale.x, (up * c - right * s) * scale.y};
    }
};

Vector2 SizeOf(const AttachmentData& attachment) {
    // Needs a sprite, which `FillMesh` checks first. Each side falls back by itself: a width of 50
    // and a height of 0 give 50 by the sprite's own height.
    const Vector2 own = attachment.sprite->GetSize() * UiNumbers::pixelsPerUnit;
    return {attachment.width > 0 ? attachment.width : own.x, attachment.height > 0 ? attachment.height : own.y};
}

} // namespace

void SkeletonGraphic::FillMesh(UI::MeshBuilder& mesh) {
    if (!IsValid()) return;
    const SkeletonDataAsset& data = *state->GetData();
    const Pose& pose = figure->pose;
    // Shared by all graphics, so it is emptied first; its memory is kept from one mesh to the
    // next.
    static std::vector<Place> places; // of the bones
    places.clear();
    const auto find = [](int bone) { return bone < 0 ? Place() : places[static_cast<size_t>(bone)]; };
    for (size_t i = 0; i < pose.bones.size(); ++i) {
        const Pose::Bone& bone = pose.bones[i];
        // Parents come first in the list, so the place of this one's parent has been added
        // already.
        places.push_back(find(data.bones[i].parentPlace).Inside({bone.x, bone.y}, bone.rotation, {bone.scaleX, bone.scaleY}));
    }
    for (const int slot : pose.order) {
        const auto& [color, shown] = pose.slots[static_cast<size_t>(slot)];
        if (shown < 0 || !data.attachments[static_cast<size_t>(shown)].sprite) continue;
        const AttachmentData& attachment = data.attachments[static_cast<size_t>(shown)];
        // The size serves as scale, so corners half a unit from the middle land on the picture's
        // edges: with a width of 100, -0.5 lies 50 along the negative axis.
        const Place place = find(data.slots[static_cast<size_t>(slot)].bonePlace)
                                .Inside({attachment.x, attachment.y}, attachment.rotation, SizeOf(attachment));
        const auto uv = attachment.sprite->GetUv(); // against the clock
        constexpr Vector2 ends[] = {{-0.5f, -0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}};
        UIVertex corners[4];
        for (size_t i = 0; i < 4; ++i) {
            // The corners run with the clock and the uv against it, so the index counts backwards:
            // corners 0, 1, 2, 3 take uv 0, 3, 2, 1. Equal indices would mirror the picture.
            const Vector2 at = place.At(ends[i]), from = uv[(4 - i) % 4];
            corners[i].position = {at.x, at.y};
            corners[i].uv0 = {from.x, from.y};
            corners[i].color = Maths::Scale(color, GetColor());
        }
        mesh.AddQuad(corners);
    }
}

} // namespace Skeleton::Engine
