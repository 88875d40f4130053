/*
 * Keeps the registered figures and gives them their turns while `useActorLod` is on. `Step`
 * updates some of them within the frame's budget, and `Work` calls `Choose` on each of them. The
 * meshes they share are made with the current loader, so a change of loader disposes of the
 * figures' state and forgets the meshes first.
 */
#include "render/modules/Actors.h"

#include "assets/loaders/Loaders.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(Actors) {}

Actors::Actors() {
    Loaders::Instance().AddUser([this](IAssetLoader* loader) { SetAssetLoader(loader); });
}

void Actors::SetAssetLoader(IAssetLoader* loader) {
    if (assetLoader == loader) return;
    DisposeActors(); // the last loader gets back what it brought
    meshes.clear();
    assetLoader = loader;
}

void Actors::AddActor(SRPActor& actor) {
    // A negative slot means not registered, so adding or removing a figure twice does nothing.
    if (actor.slot < 0) actor.slot = actors.Add(&actor);
}

void Actors::RemoveActor(SRPActor& actor) {
    if (actor.slot < 0) return;
    actors.Remove(std::exchange(actor.slot, -1));
    actor.Dispose();
}

std::shared_ptr<LodMesh> Actors::ShareMesh(uint32_t key) {
    if (!assetLoader) return nullptr;
    // The map doesn't own the meshes: one lives as long as its users, and an expired entry gets a
    // new mesh at the next request.
    std::weak_ptr<LodMesh>& known = meshes[key];
    auto mesh = known.lock();
    if (!mesh) known = mesh = std::make_shared<LodMesh>(*assetLoader);
    return mesh;
}

void Actors::Step() {
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    if (!asset) return;
    ActorSetting& setting = asset->GetModulesSetting().actorSetting;
    // The exchange stands first so that the flag is cleared in either case. After a switch-off the
    // figures are disposed of once, not in each frame.
    if (std::exchange(setting.isDirty, false) && !setting.useActorLod) DisposeActors();
    if (setting.useActorLod) actors.Walk(setting.budgetPerFrame, [&](int index) { return actors[index]->Update(setting); });
}

void Actors::Work(PipelineContext& pipelineContext) {
    if (!pipelineContext.modulesSetting->actorSetting.useActorLod) return;
    const bool hasJumped = Cameras::HasMainCameraJumped();
    actors.ForAll([&](int index) {
        if (hasJumped) actors[index]->ForgetView();
        actors[index]->Choose(pipelineContext.choices);
    });
}

void Actors::DisposeActors() {
    actors.ForAll([this](int index) { actors[index]->Dispose(); });
}

void Actors::Dispose() {
    MainCameraModule::Dispose();
    SetAssetLoader(nullptr);
}

} // namespace SrpEngine::Modules
