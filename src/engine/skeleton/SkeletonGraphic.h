#pragma once

#include "engine/skeleton/AnimationState.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace Skeleton::Engine {

class SkeletonGraphic;

// Scripts know these types, but nothing raises them.
struct MeshGeneratorBuffers {};
ENGINE_DELEGATE_FAMILY(UpdateBonesDelegate, void, SkeletonGraphic*);
ENGINE_DELEGATE_FAMILY(MeshGeneratorDelegate, void, MeshGeneratorBuffers);

// A flat figure on a screen. It stands on its rectangle's pivot; a unit is one of the canvas.
class SkeletonGraphic : public UI::MaskableGraphic {
    ENGINE_TYPE(SkeletonGraphic, UI::MaskableGraphic)

public:
    Ref<SkeletonDataAsset> skeletonDataAsset;
    std::string startingAnimation;
    bool startingLoop = false;
    float timeScale = 1;
    bool unscaledTime = false;

    ~SkeletonGraphic() override {
        if (state) state->Release();
    }

    void Initialize(bool overwrite); // again, or only if it is empty
    bool IsValid() const { return state && state->GetData(); }
    AnimationState* GetAnimationState() {
        if (!IsCreated()) Initialize(false); // scripts may choose an animation before it is shown
        return state.Get();
    }
    void Update(); // these two in each frame
    void LateUpdate() { MarkVertices(); }
    void Update(float seconds);
    void Clear();

    Texture* MainTexture() override;
    void FillMesh(UI::MeshBuilder& mesh) override;

private:
    Ref<AnimationState> state;
    Ref<Figure> figure;

    void OnCreate() override { Initialize(false); }
    void OnFrame() override { Update(); }
    void OnLateFrame() override;
    void OnDisable() override;
};

} // namespace Skeleton::Engine
