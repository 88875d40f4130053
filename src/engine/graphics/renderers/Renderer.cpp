/*
 * Implements what the kinds of renderers share: their entry in the renderer table, material slots,
 * property block, probe light and box. Enabling takes a slot in `RendererTable` and disabling
 * returns it. A change of the box only marks the slot, and the table computes the box at its next
 * refresh. Materials stay shared until the renderer's own are asked for; then `Own` puts copies in
 * their place and notes their ids.
 */
#include "engine/graphics/renderers/Renderer.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Renderer) {
    type.Field("enabled", &Renderer::enabled)
        .Field("sharedMaterials", &Renderer::sharedMaterials)
        .Field("sortingOrder", &Renderer::sortingOrder)
        .Field("renderingLayerMask", &Renderer::renderingLayerMask)
        .Field("shadowCastingMode", &Renderer::shadowCastingMode)
        .Field("receiveShadows", &Renderer::receiveShadows)
        .Field("lightProbeUsage", &Renderer::lightProbeUsage)
        .Field("reflectionProbeUsage", &Renderer::reflectionProbeUsage)
        .Field("lightmapIndex", &Renderer::lightmapIndex)
        .Field("lightmapScaleOffset", &Renderer::lightmapScaleOffset);
    // Gives the copy materials of its own wherever the source has some, or a change to one
    // renderer's material would show on both.
    AfterCopy<Renderer, [](Renderer& copy, const Renderer& source, const Copies&) {
        for (size_t i = 0; i < source.ownMaterials.size(); ++i)
            if (source.Owns(i)) copy.Own(i);
    }>();
}

void Renderer::SetEnabled(bool on) {
    enabled = on;
    ApplySwitch();
}

void Renderer::OnEnable() { slot = RendererTable::table.Add(*this); }

void Renderer::OnDisable() {
    RendererTable::table.Remove(slot);
    // From here on `BoundsChanged` and `BoundsFollow` leave the table alone, where the slot may
    // soon belong to another renderer.
    slot = -1;
}

// Materials.

void Renderer::SetSharedMaterials(std::vector<Ref<Material>> materials) { sharedMaterials = std::move(materials); }

void Renderer::SetSharedMaterial(Material* material) {
    if (sharedMaterials.empty()) sharedMaterials.resize(1);
    sharedMaterials[0] = material;
}

// A slot is owned while the id noted for it is that of its present material. So
// `SetSharedMaterial` need not clear anything: the ids differ afterwards, and the next
// `GetMaterial` makes a copy. The two lists may differ in length.
bool Renderer::Owns(size_t index) const {
    return index < std::min(ownMaterials.size(), sharedMaterials.size()) && sharedMaterials[index] &&
           ownMaterials[index] == sharedMaterials[index]->GetInstanceID();
}

// Replaces a material that others may use, too, with a copy.
void Renderer::Own(size_t index) {
    Ref<Material>& material = sharedMaterials[index];
    if (!material || Owns(index)) return;
    const Ref<Material> copy = New<Material>(*material);
    copy->name += " (Instance)";
    material = copy;
    // New entries are 0 and thus count as shared.
    ownMaterials.resize(sharedMaterials.size());
    ownMaterials[index] = copy->GetInstanceID();
}

const std::vector<Ref<Material>>& Renderer::GetMaterials() {
    for (size_t i = 0; i < sharedMaterials.size(); ++i) Own(i);
    return sharedMaterials;
}

void Renderer::SetMaterials(std::vector<Ref<Material>> materials) {
    sharedMaterials = std::move(materials);
    ownMaterials.clear();
    for (const Ref<Material>& material : sharedMaterials) ownMaterials.push_back(material ? material->GetInstanceID() : 0);
}

Material* Renderer::GetMaterial() {
    if (!sharedMaterials.empty()) Own(0);
    return GetSharedMaterial();
}

void Renderer::SetMaterial(Material* material) {
    SetSharedMaterial(material);
    ownMaterials.resize(std::max<size_t>(ownMaterials.size(), 1));
    ownMaterials[0] = material ? material->GetInstanceID() : 0;
}

void Renderer::SetPropertyBlock(const PropertyBlock* properties) { block = properties ? properties->GetValues() : ShaderValues(); }

const float* Renderer::FindProbeLight(const LightProbes& probes, const Vector3& position) const {
    if (probes.probes.empty() || lightProbeUsage == Rendering::LightProbeUsage::Off) return nullptr;
    if (!probeLight) probeLight = std::make_unique<ProbeLight>();
    // The packed light is kept as long as both the probe array and the position are the same. The
    // returned pointer leads into this store, so a later call for another position overwrites what
    // it shows.
    if (probeLight->probes != probes.probes.data() || probeLight->position != position) {
        LightProbe light;
        probes.Sample(position, light);
        light.Pack(probeLight->packed);
        probeLight->probes = probes.probes.data();
        probeLight->position = position;
    }
    return probeLight->packed;
}

// The box.

void Renderer::SetBounds(const Bounds& box) {
    ownBounds = box;
    BoundsChanged();
}

void Renderer::ResetBounds() {
    ownBounds.reset();
    BoundsChanged();
}

void Renderer::BoundsChanged() {
    // Several changes before a refresh cost one computation. Without a slot there is nothing to
    // mark, as `Add` marks each new entry anyway.
    if (slot >= 0) RendererTable::table.flags[static_cast<size_t>(slot)] |= RendererTable::Changed;
}

void Renderer::BoundsFollow(const Mesh* mesh) {
    // With this id the table also notices when the mesh itself is resized later.
    if (slot >= 0) RendererTable::table.mesh[static_cast<size_t>(slot)] = mesh ? mesh->GetInstanceID() : 0;
    BoundsChanged();
}

} // namespace Engine
