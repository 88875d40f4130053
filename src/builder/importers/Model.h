#pragma once

#include "builder/importers/Importer.h"

#include <tiny_gltf.h>

#include <set>

namespace Builder {

// A glTF file taken apart. It is right-handed with x to the left of ours, so x turns and with it all that depends on the hand.
class ModelFile {
public:
    tinygltf::Model content;

    explicit ModelFile(Import& import); // raises if it cannot be read

    // The numbers of an accessor, `size` an element; none for -1.
    std::vector<float> Read(int accessor, size_t size) const;
    std::vector<uint32_t> ReadIndices(int accessor) const;

    static Vector3 Turn(const Vector3& v) { return {-v.x, v.y, v.z}; }
    static Quaternion Turn(const Quaternion& q) { return {q.x, -q.y, -q.z, q.w}; }
    static Matrix4x4 Turn(const Matrix4x4& matrix);
};

// Where a node stands as seen from its parent, in our space.
struct NodePose {
    Vector3 position, scale = Vector3::one;
    Quaternion rotation;

    explicit NodePose(const tinygltf::Node& node);
};

// Gives each thing a name of its own, as others refer to it by that.
class Names {
public:
    std::string Add(const std::string& wanted, const char* otherwise);

private:
    std::set<std::string> taken;
};

// What a mesh of the file becomes: fields and data of a `Mesh`.
struct ModelMesh {
    std::string name;
    json fields;
    std::string data;
    std::vector<int> materials; // of each sub-mesh; -1 = none
    Bounds bounds;

    ModelMesh(const ModelFile& file, const tinygltf::Mesh& mesh, std::string name);
};

// The file's materials and pictures. `"materials": { "Bark": "materials/bark.material" }` puts others in their place.
class ModelMaterials {
public:
    ModelMaterials(Import& import, const ModelFile& file, Names& names);

    json For(int material) const; // a reference; null for -1
    void Add() const;             // all that are not replaced

private:
    Import& import;
    const tinygltf::Model& model;
    std::vector<std::string> materialNames, imageNames;

    std::string ReplacementFor(int material) const;
    int ImageOf(int texture) const; // -1 = none
    json ReferenceTo(int image) const;
    void Add(const tinygltf::Material& material, const std::string& name) const;
    bool AddMask(const tinygltf::Material& material, const std::string& name) const;
    bool IsData(int image) const;
};

// Adds the file's animations as clips. `"clips": { "Run": { "wrapMode": "Loop" } }` sets fields of theirs. Bones are told by the paths of
// the nodes.
void AddClips(Import& import, const ModelFile& file, const std::vector<std::string>& paths);

std::string ReferenceTo(const Import& import, const std::string& part); // of the same file

} // namespace Builder
