/*
 * Tracks, by renderer id, which material each slot shares and which copy is drawn instead. The
 * first request for copies makes an entry; later calls look it up, replace its slots or end it and
 * put the shared materials back. If a shared material is already a copy, it is drawn itself, so
 * shared and drawn are one object until a caller asks for copies and a snapshot takes the shared
 * place. Update drops entries of destroyed renderers bit by bit. A separate list holds pairs of
 * materials that UpdateSyncMaterials keeps alike.
 */
#include "render/looks/MaterialMgr.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneObject.h"
#include "render/looks/ObjectNameMgr.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(MaterialMgr) { AfterCopy<Renderer, &MaterialMgr::KeepLooks>(); }

static constexpr std::string_view suffix = " (Instance)"; // of copies
// The name alone decides, so a copy that is renamed counts as an original from then on.
static bool IsCopy(const Ref<Material>& material) { return material && material->name.ends_with(suffix); }

// Given a copy, it returns that same object with a warning, so callers must be ready to get their
// own argument back.
Ref<Material> MaterialMgr::CloneMaterial(Material& source) {
    if (IsCopy(&source)) {
        Debug::LogWarning("Tried to copy material " + source.name + " more than once!");
        return &source;
    }
    const Ref<Material> copy = New<Material>(source);
    copy->name += suffix;
    return copy;
}

bool MaterialMgr::IsPbrMaterial(const Material* material) {
    const Shader* shader = ObjectHeader::IsAlive(material) ? material->GetShader() : nullptr;
    // Goes by the shader's name, and upper and lower case matter: "PbrSkin" matches, "PBRSkin"
    // does not.
    return shader && ObjectNameMgr::GetObjectName(*shader).find("Pbr") != std::string::npos;
}

// Copies.

// Remembers the shared material of a slot and returns the copy that is drawn instead. One that scripts have made the thing's own is drawn
// itself, as they go on with it. While others change its looks, a copy of it is remembered.
Ref<Material> MaterialMgr::Managed::Copy(size_t slot, const Ref<Material>& source) {
    const Ref<Material> copy = source ? CloneMaterial(*source) : nullptr;
    // The id is what EndCopy later compares, to tell this copy from a material that others have
    // put in the slot.
    copies[slot] = copy ? copy->GetInstanceID() : 0;
    shared[slot] = source;
    return copy;
}

// Destroys the copy in a slot, unless others have put another material there. The thing's own stays, and looks as before.
void MaterialMgr::Managed::EndCopy(size_t slot, const Ref<Material>& current) {
    if (!current || current->GetInstanceID() != copies[slot]) return;
    if (!IsCopy(shared[slot])) return Destroy(current.Get());
    // The shared one is here either the drawn material itself or the snapshot from
    // GetClonedMaterials. Its looks must be copied back before the next line lets go of it.
    current->CopyPropertiesFromMaterial(*shared[slot]);
    shared[slot] = current;
}

MaterialMgr::Managed& MaterialMgr::Manage(Renderer& renderer) {
    const auto [found, isNew] = managed.try_emplace(renderer.GetInstanceID());
    Managed& entry = found->second;
    if (!isNew) return entry;
    std::vector<Ref<Material>> materials = renderer.GetSharedMaterials();
    entry.renderer = &renderer;
    // The slots are counted only here. If the renderer gets more of them later, those beyond this
    // count stay unmanaged.
    entry.shared.resize(materials.size());
    entry.copies.resize(materials.size());
    for (size_t slot = 0; slot < materials.size(); ++slot) materials[slot] = entry.Copy(slot, materials[slot]);
    renderer.SetMaterials(std::move(materials));
    return entry;
}

void MaterialMgr::KeepLooks(Renderer& copy, const Renderer& source, const Copies&) {
    MaterialMgr& self = Instance();
    const Managed* known = self.isLimitMaterialClone ? nullptr : self.Find(&source);
    if (!known) return;
    const size_t count = known->shared.size();
    // The ids start at 0, so slots that the loop passes over count as filled by others, and
    // EndCopy leaves them alone.
    const auto [entry, isNew] = self.managed.try_emplace(copy.GetInstanceID(), Managed{&copy, known->shared, std::vector<int>(count)});
    if (!isNew) return;
    const std::vector<Ref<Material>>& before = source.GetSharedMaterials();
    for (size_t slot = 0; slot < std::min(before.size(), count); ++slot) {
        if (!before[slot] || before[slot]->GetInstanceID() != known->copies[slot]) continue; // others have put it there
        const Ref<Material>& own = copy.GetMaterials()[slot];
        entry->second.copies[slot] = own->GetInstanceID();
        // Where drawn and shared are one in the source, they must be one in the copy too.
        // Otherwise ending the slot would take its looks from the source's material, which may
        // have changed since.
        if (before[slot] == known->shared[slot]) entry->second.shared[slot] = own;
    }
}

MaterialMgr::Managed* MaterialMgr::Find(const Renderer* renderer) {
    // A destroyed renderer counts as unknown, even while its entry still waits for Update.
    const auto found = ObjectHeader::IsAlive(renderer) ? managed.find(renderer->GetInstanceID()) : managed.end();
    return found == managed.end() ? nullptr : &found->second;
}

MaterialMgr::Materials MaterialMgr::GetClonedMaterials(Renderer* renderer) {
    if (!ObjectHeader::IsAlive(renderer)) return {};
    if (isLimitMaterialClone) return renderer->GetSharedMaterials();
    std::vector<Ref<Material>>& shared = Manage(*renderer).shared;
    // The renderer may have gained or lost slots since it was managed, so only those in both lists
    // are handed out: with 2 managed and 3 present, the third is left off.
    const Materials all = renderer->GetMaterials(), current = all.first(std::min(all.size(), shared.size()));
    // If drawn and shared are one, the caller is about to change the thing's own material, so a
    // snapshot of its present looks becomes the shared one. The next call finds them different and
    // takes no other.
    for (size_t slot = 0; slot < current.size(); ++slot)
        if (current[slot] && current[slot] == shared[slot]) shared[slot] = New<Material>(*current[slot]);
    return current;
}

Material* MaterialMgr::GetClonedMaterial(Renderer* renderer) {
    const Materials materials = GetClonedMaterials(renderer);
    return materials.empty() ? nullptr : materials[0].Get();
}

// Shared materials.

MaterialMgr::Materials MaterialMgr::GetSharedMaterials(const Renderer* renderer) {
    if (!ObjectHeader::IsAlive(renderer)) return {};
    const Managed* entry = Find(renderer);
    // For a managed renderer the span points into its entry, so it must not be used after
    // ResumeSharedMaterials has disposed of that.
    return entry ? entry->shared : renderer->GetSharedMaterials();
}

Material* MaterialMgr::GetSharedMaterial(const Renderer* renderer) {
    const Materials materials = GetSharedMaterials(renderer);
    return materials.empty() ? nullptr : materials[0].Get();
}

void MaterialMgr::SetSharedMaterials(Renderer* renderer, Materials materials) {
    if (!ObjectHeader::IsAlive(renderer) || materials.empty()) return;
    Managed* entry = Find(renderer);
    if (!entry) return renderer->SetSharedMaterials({materials.begin(), materials.end()});
    std::vector<Ref<Material>> current = renderer->GetSharedMaterials();
    current.resize(std::max(current.size(), entry->shared.size())); // it may have lost slots since
    // With 3 managed slots and 1 material given, slots 1 and 2 keep their copies.
    for (size_t slot = 0; slot < std::min(entry->shared.size(), materials.size()); ++slot) {
        // The old copy has to end first, as Copy overwrites the id and the shared material that
        // EndCopy relies on.
        entry->EndCopy(slot, current[slot]);
        current[slot] = entry->Copy(slot, materials[slot]);
    }
    renderer->SetMaterials(std::move(current));
}

void MaterialMgr::SetSharedMaterial(Renderer* renderer, Material* material) {
    if (!ObjectHeader::IsAlive(renderer) || !ObjectHeader::IsAlive(material)) return;
    const Ref<Material> first = material;
    // A managed renderer takes the longer way, so that its first slot gets a new copy and the
    // entry stays in step.
    if (Find(renderer))
        SetSharedMaterials(renderer, {&first, 1});
    else
        renderer->SetSharedMaterial(material);
}

// Back to the shared materials.

// Visits the slots in which both the copy and its original exist.
template <class F> void MaterialMgr::EachCopy(Renderer* renderer, F&& visit) {
    // The shared slot is passed by reference, so that a visitor can put another material there, as
    // ResumeCopies does.
    Managed* entry = Find(renderer);
    if (!entry) return;
    const std::vector<Ref<Material>>& current = renderer->GetMaterials();
    for (size_t slot = 0; slot < std::min(current.size(), entry->shared.size()); ++slot)
        if (current[slot] && entry->shared[slot]) visit(*current[slot], entry->shared[slot]);
}

// Makes the copies look like the shared materials. From then on scripts may change again what is the thing's own.
template <class F> void MaterialMgr::ResumeCopies(Renderer* renderer, F&& resume) {
    EachCopy(renderer, [&](Material& copy, Ref<Material>& shared) {
        resume(copy, *shared);
        // This lets go of the snapshot, so it comes after the looks have been read from it. With
        // both being one again, the next GetClonedMaterials takes a new snapshot.
        if (IsCopy(shared)) shared = &copy;
    });
}

void MaterialMgr::ResumeSharedMaterials(Renderer* renderer, bool dispose) {
    if (!dispose) return ResumeCopies(renderer, [](Material& copy, const Material& shared) { copy.CopyPropertiesFromMaterial(shared); });
    Managed* entry = Find(renderer);
    if (!entry) return;
    const std::vector<Ref<Material>>& current = renderer->GetSharedMaterials();
    for (size_t slot = 0; slot < std::min(current.size(), entry->shared.size()); ++slot) entry->EndCopy(slot, current[slot]);
    // EndCopy may still put the drawn material into the shared list, so the list is moved out only
    // when all slots are done.
    renderer->SetSharedMaterials(std::move(entry->shared));
    managed.erase(renderer->GetInstanceID());
}

void MaterialMgr::ResumeMaterialsKeywordsAndRenderQueue(Renderer* renderer) {
    ResumeCopies(renderer, [](Material& copy, const Material& shared) {
        copy.SetRenderQueue(shared.GetRenderQueue());
        copy.SetShaderKeywords(shared.GetShaderKeywords());
    });
}

void MaterialMgr::Update() {
    constexpr int most = 64; // in a frame
    // Goes on behind the last id looked at, which works even if that entry has been erased. With
    // ids 1 to 150, three calls cover 1 to 64, 65 to 128 and 129 to 150; the third reaches the end
    // and starts over.
    auto entry = managed.upper_bound(lastLookedAt);
    for (int i = 0; i < most && entry != managed.end(); ++i) {
        lastLookedAt = entry->first;
        entry = entry->second.renderer ? std::next(entry) : managed.erase(entry);
    }
    if (entry == managed.end()) lastLookedAt = 0;
}

void MaterialMgr::OnGameStop() {
    // The entries go without EndCopy, so renderers keep the materials they draw with at this
    // moment.
    managed.clear();
    synced.clear();
}

// Copies that follow their originals.

void MaterialMgr::RegisterSyncMaterials(Renderer* renderer, Names excludeKeywords, Names excludeProperties) {
    Debug::LogError("[MaterialMgr] RegisterSyncMaterials should be obsoleted!");
    if (!CanSync(renderer, "RegisterSyncMaterials")) return;
    EachCopy(renderer, [&](Material& copy, const Ref<Material>& shared) {
        // Passes over a material that is its own original, and a copy already listed; that one
        // keeps the exclusions of its first registration.
        if (shared == &copy || std::ranges::count(synced, &copy, [](const auto& item) { return item.copy.Get(); })) return;
        synced.push_back(
            {shared, &copy, {excludeKeywords.begin(), excludeKeywords.end()}, {excludeProperties.begin(), excludeProperties.end()}});
    });
}

void MaterialMgr::UnRegisterSyncMaterials(Renderer* renderer) {
    if (!CanSync(renderer, "UnRegisterSyncMaterials")) return;
    EachCopy(renderer, [&](Material& copy, auto&) { std::erase_if(synced, [&](const auto& item) { return item.copy == &copy; }); });
}

bool MaterialMgr::CanSync(const Renderer* renderer, std::string_view operation) {
    const Managed* entry = isNeedSyncMaterial ? Find(renderer) : nullptr;
    if (!entry) return false;
    // More slots than managed are fine, fewer are an error: with 3 managed, 4 pass and 2 are
    // logged.
    const bool isWhole = renderer->GetSharedMaterials().size() >= entry->shared.size();
    if (!isWhole) Debug::LogError("[MaterialMgr] " + std::string(operation) + " error");
    return isWhole;
}

void MaterialMgr::UpdateSyncMaterials() {
    // Has to come first, as the loop dereferences both ends of each pair.
    std::erase_if(synced, [](const SyncMaterialItem& item) { return !item.source || !item.copy; });
    for (const SyncMaterialItem& item : synced)
        SyncMaterialProperties(*item.source, *item.copy, item.excludeProperties, item.excludeKeywords);
}

// Properties come before keywords here, the reverse of RegisterSyncMaterials. Both have the same
// type, so swapped arguments would still compile.
void MaterialMgr::SyncMaterialProperties(const Material& oldMat, Material& newMat, Names excludeProperties, Names excludeKeywords) {
    // The snapshot is needed because the next call overwrites the excluded values too. The render
    // queue is taken back from it in any case, without being listed.
    const Ref<Material> before = New<Material>(newMat);
    newMat.CopyPropertiesFromMaterial(oldMat);
    newMat.SetRenderQueue(before->GetRenderQueue());
    for (const std::string& name : excludeProperties) {
        if (!before->HasProperty(name)) continue;
        const std::span<const float> numbers = before->GetNumbers(name);
        // A property without numbers is treated as a texture.
        if (numbers.empty())
            newMat.SetTexture(name, before->GetTexture(name));
        else
            newMat.SetFloatArray(name, numbers);
    }
    // Restores the former state both ways: an excluded keyword that was off is switched off again
    // if the original had it on.
    for (const std::string& keyword : excludeKeywords) newMat.SetKeyword(keyword, before->IsKeywordEnabled(keyword));
}

} // namespace Client
