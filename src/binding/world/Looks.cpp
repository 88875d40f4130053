/*
 * Describes to scripts the classes that govern how actors look: rendering, ghosts, blinking,
 * fading, swaying chains and simple shadows. Most entries pair a name with a member, while
 * WithDefaults is used where a script may leave out trailing arguments, because a pointer to a
 * member does not carry C++ defaults. Two classes are exposed with empty tables, so they add no
 * entries of their own.
 */
#include "binding/Defaults.h"
#include "world/looks/ActorBlinker.h"
#include "world/looks/ActorFadeout.h"
#include "world/looks/ActorRender.h"
#include "world/looks/CharacterGhost.h"
#include "world/looks/SimpleShadow.h"
#include "world/looks/SkinActorRender.h"
#include "world/looks/SwayChain.h"

namespace Client {

static void Bind(ClassTable<ActorRender>& type) {
    type.Function("GetSkinnedMeshRenderers", &ActorRender::GetSkinnedMeshRenderers)
        .Function("SetSkinBoneWeight", &ActorRender::SetSkinBoneWeight)
        .Function("GetMaterialQuality", &ActorRender::GetMaterialQuality)
        .Function("SetMaterialQuality", &ActorRender::SetMaterialQuality)
        .Function("SetMaterialFloat", &ActorRender::SetMaterialFloat)
        .Function("SetMaterialKeyword", &ActorRender::SetMaterialKeyword)
        .Function("SetIsHdTexture", &ActorRender::SetIsHdTexture)
        .Function("SetIsReceiveShadow", &ActorRender::SetIsReceiveShadow)
        .Function("SetMainTexture", &ActorRender::SetMainTexture)
        .Function("ResetMainTexture", &ActorRender::ResetMainTexture)
        .Function("StopAllRenderEffects", &ActorRender::StopAllRenderEffects)
        .Function("PlayDissolveEffect", &ActorRender::PlayDissolveEffect)
        .Function("PlayBlinkEffect", &ActorRender::PlayBlinkEffect)
        .Function("SetIsMultiColor", &ActorRender::SetIsMultiColor)
        .Function("SetIsGray", &ActorRender::SetIsGray)
        .Function("ForceSetLodMode", &ActorRender::ForceSetLodMode);
    // The values after the method stand in for trailing arguments that a script omits. Here that
    // is one argument, true; the entries below use false or 0. These values are written out apart
    // from the C++ declarations, so a default changed there has to be changed here as well.
    WithDefaults<&ActorRender::ResumeSharedMaterials, true>::Add(type, "ResumeSharedMaterials");
    WithDefaults<&ActorRender::SetIsCastShadow, false>::Add(type, "SetIsCastShadow");
    WithDefaults<&ActorRender::SetIsLerpProbe, false>::Add(type, "SetIsLerpProbe");
    WithDefaults<&ActorRender::SetIsDisableAllAttachEffects, 0>::Add(type, "SetIsDisableAllAttachEffects");
}
EXPOSE(ClassTable, ActorRender)

static void Bind(ClassTable<SkinActorRender>&) {}
EXPOSE(ClassTable, SkinActorRender)

static void Bind(ClassTable<CharacterGhost>& type) {
    type.Function("ShowGhost", &CharacterGhost::ShowGhost)
        .Function("Stop", &CharacterGhost::Stop)
        .Function("Bind", &CharacterGhost::Bind)
        .Variable("Material", &CharacterGhost::material)
        .Variable("Root", &CharacterGhost::root);
}
EXPOSE(ClassTable, CharacterGhost)

static void Bind(ClassTable<ActorBlinker>& type) {
    // FadeIn and FadeOut are read through getters and registered without setters, so scripts can
    // look at them but not assign them.
    type.Function("Blink", &ActorBlinker::Blink)
        .ReadOnly("FadeIn", &ActorBlinker::GetFadeIn)
        .ReadOnly("FadeOut", &ActorBlinker::GetFadeOut);
}
EXPOSE(ClassTable, ActorBlinker)

static void Bind(ClassTable<ActorFadeout>& type) { type.Function("GetListSize", &ActorFadeout::GetListSize); }
EXPOSE(ClassTable, ActorFadeout)

static void Bind(ClassTable<SwayChain>& type) {
    // Six values cover the last six parameters, so a script may stop before them or give some of
    // them. Adding a parameter at the end of InitSwayChain would shift which ones these zeros
    // fill.
    WithDefaults<&SwayChain::InitSwayChain, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f>::Add(type, "InitSwayChain"); // without gravity and force
    type.Function("GetWeight", &SwayChain::GetWeight).Fields("isChuangJue").Variable("m_BoneRoots", &SwayChain::m_BoneRoots);
}
EXPOSE(ClassTable, SwayChain)
EXPOSE_ENUM("RoleType", RoleType)

static void Bind(ClassTable<SwayChainCollider>&) {}
EXPOSE(ClassTable, SwayChainCollider)

static void Bind(ClassTable<Kestrom::SimpleShadow>& type) {
    // This class is named with its namespace here and in EXPOSE, as no using declaration brings it
    // into Client.
    type.Variable("Offset", &Kestrom::SimpleShadow::Offset).Variable("ScaleDistance", &Kestrom::SimpleShadow::ScaleDistance);
}
EXPOSE(ClassTable, Kestrom::SimpleShadow)

} // namespace Client
