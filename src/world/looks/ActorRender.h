#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "world/attachments/SceneObjectAttach.h"
#include "world/looks/RenderEffects.h"

#include <optional>

namespace Client {

using Game::SceneObjectAttach;

// Controls how a figure looks: the materials of its quality level, and what scripts change about them. It remembers these changes until
// `ResumeSharedMaterials`, as the copies of materials are replaced now and then. A copy of the figure looks the same and goes on from
// there.
class ActorRender final : public ScriptBehaviour {
    ENGINE_TYPE(ActorRender, ScriptBehaviour)

public:
    // One material slot of a renderer. Items of the same renderer are listed in the order of its slots.
    struct RenderItem {
        Ref<Renderer> renderer;
        Ref<Material> pbrMaterial, uiMaterial, lowMaterial;
        bool notCastShadow = false;

        static void Describe(TypeBuilder<RenderItem>& type);
    };
    struct RenderItemGroup {
        std::vector<Ref<Material>> pbrMaterials, uiMaterials, lowMaterials;
        bool notCastShadow;
        Ref<Renderer> renderer;
    };

    const std::vector<RenderItem>& GetRenderList() const { return renderList; }
    void SetRenderList(std::vector<RenderItem> list) { renderList = std::move(list); } // what is drawn stays
    const std::vector<RenderItemGroup>& GetRenderGroupList();
    std::vector<Renderer*> GetRenderers();
    std::vector<SkinnedMeshRenderer*> GetSkinnedMeshRenderers();
    void SetSkinBoneWeight(SkinQuality quality);
    Animator* GetAnimator();

    int GetMaterialQuality() const { return materialQuality; }
    void SetMaterialQuality(int quality); // 0 full, 1 for screens, 2 low
    void SetMaterialFloat(int property, float value);
    void SetMaterialKeyword(const std::string& keyword, bool enable);
    template <class F> void PerMaterialAction(F&& action) {
        for (const RenderItemGroup& group : GetRenderGroupList())
            for (const Ref<Material>& material : MaterialMgr::Instance().GetClonedMaterials(group.renderer.Get()))
                if (material) action(*material);
    }

    void SetPostEffect(int type, const Vector4& parameters); // the same type again changes nothing
    void SetIsGray(bool isGray) { SetPostEffect(isGray ? Gray : None, {}); }
    void SetIsMultiColor(bool isMultiColor, const Color& color);
    void SetIsHdTexture(bool on) { Switch(isHdTexture, on); }
    void SetIsReceiveShadow(bool on) { Switch(isReceiveShadow, on); }
    void SetIsLerpProbe(bool on, bool force = false) { Switch(isLerpProbe, on, force); }
    void SetIsCastShadow(bool cast, bool force = false);
    void SetMainTexture(Texture* texture);
    void ResetMainTexture();
    void ResumeSharedMaterials(bool dispose = true); // undoes all of this, except `SetIsCastShadow`

    void PlayDissolveEffect(Texture* texture) { dissolve.Play(texture); }
    void PlayFadeEffect(bool fadeIn, float seconds, const Sys::Action<>& callback) { fade.Play(fadeIn, seconds, callback); }
    void PlayBlinkEffect(const Color& color) { blink.Play(color); }
    void StopAllRenderEffects();

    void SetIsCulled(bool culled);
    void SetIsDisableAllAttachEffects(bool disable, int bias = 0); // the effects keep playing and only get the bias
    void ForceSetLodMode(bool highMesh, bool lowMesh);

private:
    friend class RenderEffect;
    enum PostEffect { None = 0, Gray = 2, MultiColor = 4 };
    struct Keyword { // that scripts switch; untouched at first
        const char* name;
        std::optional<bool> isOn = {};
    };
    struct ReplacedTexture {
        WeakRef<Material> material;
        Ref<Texture> texture;
    };

    std::vector<RenderItem> renderList;
    std::optional<std::vector<RenderItemGroup>> renderGroupList;
    std::optional<std::vector<WeakRef<SkinnedMeshRenderer>>> skinnedMeshRenderers;
    std::optional<std::vector<WeakRef<SceneObjectAttach>>> allAttachEffects;
    std::optional<WeakRef<Animator>> animator;

    int materialQuality = -1;
    Keyword isHdTexture{"ENABLE_HD_TEX"}, isReceiveShadow{"_RECEIVE_SHADOWS_ON"}, isLerpProbe{"_PROBE_BLEND"};
    std::optional<bool> isCastShadow;
    int postEffectType = None;
    Vector4 postEffectParams;
    Ref<Texture> overrideMainTex;
    std::vector<ReplacedTexture> mainTextures; // before the first override
    DissolveEffect dissolve{*this};
    FadeEffect fade{*this};
    BlinkEffect blink{*this};

    bool isCulled = false, isDisableAllAttachEffect = false;
    int effectQualityBias = -1;

    void TakeOver(const ActorRender& source, const Copies& copies);
    std::vector<RenderItemGroup> MakeGroups() const;
    void Switch(Keyword& keyword, bool on, bool force = false);
    void ShowPostEffect(Material& material) const;
    void ShowAll(); // on copies that are as the shared materials again
    template <class F> void EachAttachEffect(F&& visit);

    void OnCreate() override { GetRenderGroupList(); }
    void OnFrame() override;
};

} // namespace Client
