#pragma once

#include "builder/importers/Importer.h"

#include <tiny_gltf.h>

#include <set>

namespace Builder {

// The content of a glTF file. It is right-handed with x to the left of ours, so x is inverted, and so is all that depends on the hand.
class ModelFile {
public:
    tinygltf::Model content;

    explicit ModelFile(Import& import); // raises if it cannot be read

    // Returns the numbers of an accessor, `size` for each element; empty for -1.
    std::vector<float> Read(int accessor, size_t size) const;
    std::vector<uint32_t> ReadIndices(int accessor) const;

    static Vector3 Turn(const Vector3& v) { return {-v.x, v.y, v.z}; }
    static Quaternion Turn(const Quaternion& q) { return {q.x, -q.y, -q.z, q.w}; }
    static Matrix4x4 Turn(const Matrix4x4& matrix);
};

// The place of a node relative to its parent, in our coordinates.
struct NodePose {
    Vector3 position, scale = Vector3::one;
    Quaternion rotation;

    explicit NodePose(const tinygltf::Node& node);
};

// Gives each thing a unique name, as others refer to it by name.
class Names {
public:
    std::string Add(const std::string& wanted, const char* otherwise);

private:
    std::set<std::string> taken;
};

// A mesh of the file, as fields and data of a `Mesh`.
struct ModelMesh {
    std::string name;
    json fields;
    std::string data;
    std::vector<int> materials; // of each sub-mesh; -1 = none
    Bounds bounds;

    ModelMesh(const ModelFile& file, const tinygltf::Mesh& mesh, std::string name);
};

// The file's materials and pictures. `"materials": { "Bark": "materials/bark.material" }` replaces some of them.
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

// Adds the file's animations as clips. `"clips": { "Run": { "wrapMode": "Loop" } }` sets fields of a clip. Bones are named by the paths of
// their nodes.
void AddClips(Import& import, const ModelFile& file, const std::vector<std::string>& paths);

std::string ReferenceTo(const Import& import, const std::string& part); // of the same file

} // namespace Builder
