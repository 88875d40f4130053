#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/MeshRenderer.h"

#include <map>

namespace QxGame::Code {

using namespace Engine;

// Finds equal things that stand in many places, and reports large meshes.
class QxGInstancingPreProccess {
public:
    int MaxCount = 20; // renderers of one mesh and material from which on they become a group
    float MaxSize = 5; // these two are for `Show`: megabytes,
    int64_t MaxVertexCount = 20000;

    explicit QxGInstancingPreProccess(SceneObject& root) : rootObj(root) {}

    void Check(bool isShow);                // looks at what is active at and below the root; `isShow` reports all
    void MoveTo(SceneObject& gIGo);         // makes the groups below this object, except of things of several parts
    void MoveToNotBatch(SceneObject& root); // the others that have many vertices, with all that belongs to them
    Ref<Material> GetMaterialLightMap(const Ref<Material>& srcMaterial, int lightMapIndex); // one copy for each lightmap
    void Show(int type) const;                                                              // by 1 count, 2 size, 3 both, 4 vertices
    void ShowMatCount() const;
    static bool IsGInstancingShader(const Shader* shader);
    static SceneObject& GetGo(const Scene& scene, const std::string& goName); // below "Main", made if it is missing

private:
    using LightMapItems = std::map<int, std::vector<MeshRenderer*>>; // by lightmap
    struct MaterialItem {
        Ref<Material> material;
        int refCount = 0;
        LightMapItems lightMapDic;
    };
    struct MeshItem {
        Ref<Mesh> mesh;
        std::vector<MaterialItem> materials; // these two in the order in which they were found
    };
    SceneObject& rootObj;
    std::vector<MeshItem> meshes;
    std::map<std::pair<const Material*, int>, Ref<Material>> materialLightMapDic;
    int getMatCount = 0;

    void Add(MeshRenderer& renderer);
    void MakeGroup(const MeshItem& mesh, const MaterialItem& material, int lightMapIndex, const std::vector<MeshRenderer*>& members,
                   SceneObject& parent);
};

} // namespace QxGame::Code
