#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/CardMemory.h"

namespace Engine {

class Camera;
class CommandBuffer;
class Material;
class Mesh;
class RenderTexture;
class Texture;

// Work for the card that belongs to no camera, and the steps of a frame.
struct Graphics {
    // One level of one slice, as far as it fits. On the card; both store their pixels alike.
    static void CopyTexture(Texture& from, int fromSlice, int fromMip, Texture& to, int toSlice, int toMip);
    // At once. Without a target onto the screen; without a material a scaled copy; pass -1: all.
    static void Blit(Texture* source, RenderTexture* target, Material* material = nullptr, int pass = -1);
    static void Execute(const CommandBuffer& buffer);

    // For this frame, as a renderer would: seen by the camera, or by all.
    static void DrawMesh(Mesh& mesh, const Matrix4x4& matrix, Material& material, int layer, Camera* camera = nullptr, int subMesh = 0,
                         const PropertyBlock* block = nullptr, bool castsShadows = true);
    static void DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> matrices,
                                  const PropertyBlock* block = nullptr);

    static size_t AllocatedBytes() { return CardMemory::bytes; } // our textures and buffers

    // Those of all phases that belong to graphics: cameras are drawn in `Render`, the picture is shown at the end.
    static void AddFrameSteps();
};

} // namespace Engine
