/*
 * Holds what renderers of a layer share: registering as a draw pass, choosing a material, keeping
 * a height field collider in step with the data, filling the property block, and building patch
 * meshes for the levels of detail. TerrainLayerRendererCPU, for one, asks IsDraw, refreshes the
 * meshes and patch heights when the data are dirty, and later writes the block and draws. The
 * update methods add to one block without clearing it, so keywords are set to off as well as on.
 * UpdateMaterialProperty and SetLightmap dereference the layer's object, so they may run only once
 * IsDraw has found it.
 */
#include "render/terrain/TerrainLayerRenderer.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/ForGood.h"
#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/terrain/TerrainSetting.h"

#include <bit>

namespace SrpEngine::Terrain {

TerrainLayerRenderer::TerrainLayerRenderer(TerrainLayer& layer, SRPTerrainData& data) : terrainData(data), terrainLayer(layer) {
    Terrains::Instance().AddDrawPass(*this);
}

TerrainLayerRenderer::~TerrainLayerRenderer() {
    Terrains::Instance().RemoveDrawPass(*this);
    DestroyNow(ownMaterial.Get());
    // The reference is weak, as the object may have gone first. The component is only switched
    // off, and the next TryUpdateTerrainCollider finds it on the object and switches it on again.
    if (ground) ground->SetEnabled(false); // what does not show carries nobody
}

bool TerrainLayerRenderer::IsDraw(const PipelineContext& pipelineContext) const {
    const SceneObject* object = terrainLayer.GetLayerObject();
    return !pipelineContext.terrainSetting->patch.analyze.off && object && object->IsActiveInHierarchy() &&
           pipelineContext.camera->cullingMask & LayerMask::Bit(object->layer);
}

// A material without a shader knows no way.
bool TerrainLayerRenderer::Knows(const Material& material, PropertyName way) {
    return material.GetShader() && material.GetShader()->Knows(way.id);
}

Material* TerrainLayerRenderer::GetMaterial(const PipelineContext& pipelineContext, PropertyName way) {
    Material* other = terrainData.overrideMaterial.Get();
    const bool isStrange = other && !Knows(*other, way); // it would draw all patches flat, and at one place
    shaderForLand.Check(isStrange,
                        isStrange && Knows(*other, byDraw)
                            ? "[TerrainLayerRenderer] The land keeps its own material, as it has more than 4096 patches, and the shader of "
                              "the other one doesn't know INDIRECT. shaders/terrain/Ground.shader does"
                            : "[TerrainLayerRenderer] The land keeps its own material, as the shader of the other one isn't for land: it "
                              "knows neither INDIRECT nor ENABLE_TERRAIN_CBUFFER. shaders/terrain/Ground.shader does");
    return other && !isStrange ? other : GetOwnMaterial(pipelineContext);
}

Material* TerrainLayerRenderer::GetOwnMaterial(const PipelineContext& pipelineContext) {
    Shader* shader = pipelineContext.terrainSetting->patch.shader.Get();
    if (!shader) return nullptr;
    if (!ownMaterial) ownMaterial = New<Material>(*shader);
    // The material is kept when the setting names another shader, so pointers to it stay good.
    if (ownMaterial->GetShader() != shader) ownMaterial->SetShader(shader);
    return ownMaterial.Get();
}

void TerrainLayerRenderer::TryUpdateTerrainCollider() {
    SceneObject* object = terrainLayer.GetLayerObject();
    if (!object) return;
    // The counterpart of the mesh renderer's step: whichever renderer is in use removes the other
    // kind of collider.
    DestroyNow(object->GetComponent<MeshCollider>());
    ground = object->GetOrAddComponent<HeightFieldCollider>();
    ground->SetEnabled(true);
    // Heights lie on the corners of cells, so there is one cell fewer than samples along a side:
    // 513 samples make 512 cells.
    std::vector<bool> holes = TerrainLayer::FindHoles(terrainLayer.maskTexture.Get(), terrainData.heightmap.GetResolution() - 1);
    const HeightField* old = ground->GetHeightField();
    // Comparing size, heights and holes in full spares building a new field when nothing has
    // changed, for instance after a change of materials alone.
    if (old && old->size == terrainData.terrainSize && old->GetHeights() == terrainData.heightmap.GetHeights() && old->holes == holes)
        return;
    // Changes go into a new field, and the collider gets it only when size, holes and heights are
    // all in place.
    const Ref<HeightField> field = HeightField::LoadBuiltIn();
    if (!field) return;
    field->size = terrainData.terrainSize;
    field->holes = std::move(holes);
    field->SetResolution(terrainData.heightmap.GetResolution());
    field->SetHeights(0, 0, terrainData.heightmap.GetHeightsForEngineTerrain());
    ground->SetHeightField(field.Get());
}

void TerrainLayerRenderer::UpdateMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer* renderer, bool isSampleLightProbe,
                                                  bool usePreZPass) {
    propertyBlock.SetTexture(TerrainShaderID::SplatControl, terrainLayer.splatControlTexture.Get());
    propertyBlock.SetTexture(TerrainShaderID::SplatID, terrainLayer.splatIdTexture.Get());
    propertyBlock.SetTexture(TerrainShaderID::MaskTexture, terrainLayer.maskTexture.Get());
    propertyBlock.SetFloat(TerrainShaderID::Transition, terrainLayer.terrainTransition);
    propertyBlock.SetMatrix(TerrainShaderID::PatchMatrix, Matrix4x4::identity); // authors' own shaders may expect one
    // After a depth pass the depth buffer already holds the nearest surface, so only fragments of
    // equal depth are shaded and nothing is written. Without one, this draw has to do both itself.
    propertyBlock.SetInt(ShaderProperties::ZWrite, static_cast<int>(usePreZPass ? ZWrite::Off : ZWrite::On));
    propertyBlock.SetInt(ShaderProperties::ZTest, static_cast<int>(usePreZPass ? ZTest::Equal : ZTest::LEqual));
    propertyBlock.SetKeyword(ShaderKeywordStrings::OffAlphaTest, usePreZPass); // the first pass has cut it out
    terrainData.terrainSplats.ApplyForRendering(propertyBlock);
    UpdateLightmapMaterialProperty(renderer);
    UpdateReflectionProbesMaterialProperty(pipelineContext, renderer);
    ForwardLight::UpdateMaterialBlock(propertyBlock);
    const Vector3 position = terrainLayer.GetLayerObject()->transform->GetPosition(), size = terrainData.terrainSize;
    propertyBlock.SetVector(TerrainShaderID::TerrainPos, {position.x, position.y, position.z, 0});
    propertyBlock.SetVector(TerrainShaderID::TerrainSize, {size.x, size.y, size.z, 0});
    // This is one sample for the whole layer. Renderers that draw in batches pass false, as
    // DrawBatch samples at the corner of each patch.
    if (isSampleLightProbe) LightProbeUtility::SampleLightProbe(position, propertyBlock);
}

void TerrainLayerRenderer::UpdatePatchProperty() {
    const auto [width, length] = terrainData.patchSize;
    propertyBlock.SetVector(TerrainShaderID::PatchSize, {static_cast<float>(width), static_cast<float>(length), 0, 0});
    propertyBlock.SetInt(TerrainShaderID::HeightmapResoulution, terrainData.heightmap.GetResolution());
    propertyBlock.SetTexture(TerrainShaderID::HeightmapTexture, &terrainData.heightmap.GetHeightmap());
    propertyBlock.SetTexture(TerrainShaderID::NormalmapTexture, &terrainData.heightmap.GetNormalmap(terrainData.terrainSize));

    // Rain needs the mask and ripples need rain, so a layer without a mask has all three keywords
    // off, even if the data enable rain.
    const bool hasMask{terrainLayer.maskTexture}, isWet = hasMask && terrainData.enableRain;
    const bool hasRipples = isWet && terrainData.enableRainRipple;
    propertyBlock.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_TERRAIN_MASK, hasMask);
    propertyBlock.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_RAIN, isWet);
    propertyBlock.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_RAIN_RIPPLE, hasRipples);
    if (isWet) {
        propertyBlock.SetFloat(TerrainShaderID::WaterDensity, terrainData.waterDensity);
        propertyBlock.SetVector(TerrainShaderID::WaterSpeed, terrainData.waterSpeed);
        propertyBlock.SetFloat(TerrainShaderID::RuningRainBump, terrainData.rainBumpScale);
        propertyBlock.SetTexture(TerrainShaderID::RuningRainBumpTex, terrainData.rainBumpTex.Get());
    }
    if (hasRipples) {
        propertyBlock.SetFloat(TerrainShaderID::RippleIntensity, terrainData.rippleIntensity);
        propertyBlock.SetFloat(TerrainShaderID::RippleFrequency, terrainData.rippleFrequency);
        propertyBlock.SetFloat(TerrainShaderID::RippleDensity, terrainData.rippleDensity);
        propertyBlock.SetTexture(TerrainShaderID::RippleTex, terrainData.rippleTex.Get());
    }
}

void TerrainLayerRenderer::UpdateCausticsProperty() {
    // The texture itself decides: without one the keyword goes off.
    propertyBlock.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_CAUSTICS_TEX, terrainData.causticsTex.Get());
    propertyBlock.SetTexture(TerrainShaderID::CausticsTexture, terrainData.causticsTex.Get());
    propertyBlock.SetVectorArray(TerrainShaderID::CausticsFlow, terrainData.causticsArray);
}

void TerrainLayerRenderer::UpdateLightmapMaterialProperty(const MeshRenderer*) {
    SetLightmap(terrainData.lightmapIndex, terrainData.lightmapScaleOffset, terrainData.lightmapDecode);
}

void TerrainLayerRenderer::SetLightmap(int index, const Vector4& scaleOffset, float decode) {
    static const PropertyName lightmap("Lightmap"), hdr("Lightmap_HDR"), isOn("LIGHTMAP_ON");
    const std::vector<LightmapData>& lightmaps = RenderSettings::BakedFor(*terrainLayer.GetLayerObject()).lightmaps;
    const auto number = static_cast<size_t>(index);
    // The sign is tested first, because -1 turned into size_t would be a huge number. With 2
    // lightmaps, index 2 gives no texture, so the keyword goes off and the scale and offset become
    // zero.
    Texture2D* texture = index >= 0 && number < lightmaps.size() ? lightmaps[number].lightmapColor.Get() : nullptr;
    propertyBlock.SetKeyword(isOn, texture);
    propertyBlock.SetTexture(lightmap, texture);
    propertyBlock.SetVector(hdr, {decode > 0 ? decode : 2, 1, 0, 0}); // 2: as for renderers
    propertyBlock.SetVector(TerrainShaderID::LightMapCpuST, texture ? scaleOffset : Vector4());
}

void TerrainLayerRenderer::UpdateReflectionProbesMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer*) {
    ReflectionProbeUtility::SampleReflectionProbe(pipelineContext, propertyBlock);
}

// Heights of the patches.

void TerrainLayerRenderer::UpdatePatchHeights() {
    // Patch i lies in column i % columns and row i / columns. TerrainLayerRendererCPU counts on
    // this order when it turns an index back into a place.
    const auto [columns, rows] = terrainData.GetPatchCounts();
    patchHeights.clear();
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) patchHeights.push_back(terrainData.GetPatchHeights(column, row));
}

// The corner gives the place and the heights give the vertical extent. A corner at the origin, a
// side of 64 and heights of 2 and 10 make a box of 64 x 8 x 64 around (32, 6, 32).
Bounds TerrainLayerRenderer::BoxOf(const Vector3& corner, float side, const Vector2& heights) {
    const Vector3 size = {side, heights.y - heights.x, side};
    return Bounds::FromSize(corner + Vector3{0, heights.x, 0} + size / 2, size);
}

void TerrainLayerRenderer::DrawBatch(PipelineContext& pipelineContext, std::string_view name, const Batch& batch, Mesh& mesh,
                                     Material& material, int pass) {
    if (batch.matrices.empty()) return;
    // Probes stand in for the lightmap if the data have none. Batch::Add pushes a matrix and a
    // corner together, so the samples match the instances by index.
    if (terrainData.lightmapIndex < 0) LightProbeUtility::SampleLightProbe(batch.corners, propertyBlock);
    pipelineContext.Record(
        name, [&](CommandBuffer& buffer) { buffer.DrawMeshInstanced(mesh, 0, material, pass, batch.matrices, &propertyBlock); });
}

// Levels of detail.

int TerrainLayerRenderer::GetFullResolution() const {
    // Rounds the shorter side down to a power of two, so that each level of detail can halve it
    // evenly: 100 x 128 gives 64.
    return static_cast<int>(std::bit_floor(static_cast<unsigned>(std::ranges::min(terrainData.patchSize))));
}

void TerrainLayerRenderer::UpdateMeshLod(const PatchSetting& setting) {
    patchLodMeshs.clear();
    meshLodSettings = {};
    meshLodCount = 0;
    if (setting.useMeshLod && TryMeshLods(setting)) return;
    // TryMeshLods may have added meshes before it met a bad entry, so they are cleared once more.
    // The fill below likewise replaces what it wrote into the settings.
    patchLodMeshs.clear();
    // One setting remains, with level 0 from distance 0 on. Its height is beyond that of any real
    // patch, so a search by height finds nothing and FindLod returns 0 for all patches.
    meshLodSettings.fill({0, 0, 2147483648.0f, 0});
    meshLodCount = 1;
    for (int level = 1; level <= batchCount; ++level)
        patchLodMeshs.push_back(GetPatchMesh(terrainData.patchSize[0], GetFullResolution() >> level, true));
}

// Turns the authors' settings into meshes and thresholds. There must be exactly batchCount
// entries, with levels and distances strictly rising and heights never rising, since FindLod
// searches them in this order. With 64 cells in full detail, levels 0, 2 and 4 give meshes of 64,
// 16 and 4 cells a side. False tells UpdateMeshLod to fall back to its defaults.
bool TerrainLayerRenderer::TryMeshLods(const PatchSetting& setting) {
    const int full = GetFullResolution();
    const auto fail = [](const char* why) { return Debug::LogError(std::string("[TerrainLayerRender] ") + why), false; };
    const std::vector<PatchMeshLod>& lods = setting.patchMeshLods;
    // The number of times the resolution can be halved before one cell is left: 6 for 64.
    const int maxLevel = std::countr_zero(static_cast<unsigned>(full));
    // An empty list isn't reported as an error; it just means the defaults.
    if (lods.empty()) return false;
    if (lods.size() != batchCount) return fail("因为intel等GPU的CS里的IndirectBuffer问题，定死LOD数量为3");
    for (size_t i = 0; i < lods.size(); ++i) {
        const PatchMeshLod& lod = lods[i];
        if (lod.level < 0) return fail("TerrainSetting中的Patch LOD等级设置无效，将不会开启Patch LOD! ");
        if (i > 0) {
            const PatchMeshLod& last = lods[i - 1];
            if (last.level >= lod.level) return fail("TerrainSetting中的Patch LOD参数设置无效，将不会开启Patch LOD!  level必须从小到大");
            if (last.cameraDistance >= lod.cameraDistance)
                return fail("TerrainSetting中的Patch LOD参数设置无效，将不会开启Patch LOD!  cameraDistance必须从小到大 ");
            if (last.height < lod.height) return fail("TerrainSetting中的Patch LOD参数设置无效，将不会开启Patch LOD! height必须从大到小");
        }
        if (lod.level > maxLevel) {
            Debug::LogWarning("[TerrainLayerRender] TerrainSetting中的Patch LodLevel超过PatchLodlevel，该Lod值将不起作用, " +
                              std::to_string(lod.level) + " " + std::to_string(maxLevel));
            // A level too deep for this patch size ends the list. The entries before it stay in
            // use, and since levels rise, those after it would be too deep as well. If it is the
            // first, none are left and the defaults take over.
            return i > 0;
        }
        patchLodMeshs.push_back(GetPatchMesh(terrainData.patchSize[0], full >> lod.level, true));
        meshLodSettings[i] = {static_cast<float>(lod.level), lod.cameraDistance, lod.height, 0};
        ++meshLodCount;
    }
    return true;
}

static Ref<Mesh> MakePatchMesh(int size, int resolution) {
    // A row of 4 cells has 5 vertices, so indices step by 5 from one row to the next.
    const int side = resolution + 1;
    // For a size of 64 and a resolution of 16, vertices lie 4 apart and UVs step by 1/16.
    const float cell = static_cast<float>(size) / static_cast<float>(resolution), share = 1 / static_cast<float>(resolution);
    std::vector<Vector3> positions;
    std::vector<Vector2> uvs;
    std::vector<Color> borders; // the place on the last row, the first one, the first column, the last one; from 1 on
    std::vector<int> triangles;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            const auto x = static_cast<float>(column), z = static_cast<float>(row);
            positions.push_back({cell * x, 0, cell * z});
            uvs.push_back({share * x, share * z});
            // Counting from 1 leaves 0 to mean "not on this border". A corner lies on two: with a
            // resolution of 4, the vertex in row 4 and column 0 gets (1, 0, 5, 0).
            borders.push_back(
                {row == resolution ? x + 1 : 0, row == 0 ? x + 1 : 0, column == 0 ? z + 1 : 0, column == resolution ? z + 1 : 0});
            // Vertices of the last row and column begin no cell, and indices from them would run
            // past the end or wrap into the next row.
            if (row == resolution || column == resolution) continue;
            const int here = row * side + column, above = here + side;
            // Both triangles share the diagonal and wind the same way. With a resolution of 2, the
            // first cell gives 0, 4, 1 and 0, 3, 4.
            triangles.insert(triangles.end(), {here, above + 1, here + 1, here, above, above + 1});
        }
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->name = "PatchMesh_" + std::to_string(size) + "_" + std::to_string(resolution);
    // Half floats hold every whole number only up to 2048, and the places in the colours reach
    // resolution + 1.
    mesh->SetVertexLayout({{VertexInput::Position, ChannelFormat::Half, 4, 0},
                           {VertexInput::Color, ChannelFormat::Half, 4, 1},
                           {VertexInput::UV0, ChannelFormat::Half, 2, 1},
                           {VertexInput::UV1, ChannelFormat::Half, 2, 1}});
    mesh->SetVertices(positions);
    mesh->Set(VertexInput::UV0, std::span<const Vector2>(uvs));
    mesh->Set(VertexInput::UV1, std::span<const Vector2>(uvs));
    mesh->Set(VertexInput::Color, std::span<const Color>(borders));
    mesh->SetTriangles(triangles);
    mesh->UploadMeshData(true);
    return mesh;
}

Ref<Mesh> TerrainLayerRenderer::GetPatchMesh(int size, int resolution, bool isCache) {
    static auto& cache = ForGood<std::map<std::pair<int, int>, Ref<Mesh>>>();
    // Shifting by a deep level can give 0, as 4 >> 3 does, and dividing by that would make the
    // cells infinite.
    size = std::max(size, 1), resolution = std::max(resolution, 1);
    if (!isCache) return MakePatchMesh(size, resolution);
    // Cached meshes are shared by all renderers that ask for the same size and resolution, so
    // nobody may change one. A caller that wants its own passes false for isCache.
    Ref<Mesh>& mesh = cache[{size, resolution}];
    if (!mesh) mesh = MakePatchMesh(size, resolution);
    return mesh;
}

} // namespace SrpEngine::Terrain
