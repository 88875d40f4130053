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
enum class Phase;

// Work for the card that belongs to no camera, and the steps of a frame.
struct Graphics {
    // Copies one level of one slice on the card, as far as it fits. Both textures must store their pixels alike.
    static void CopyTexture(Texture& from, int fromSlice, int fromMip, Texture& to, int toSlice, int toMip);
    // Draws at once: without a target to the screen, without a material as a scaled copy, with pass -1 all passes.
    static void Blit(Texture* source, RenderTexture* target, Material* material = nullptr, int pass = -1);
    static void Execute(const CommandBuffer& buffer);

    // Draws in this frame as a renderer would, for the given camera or for all.
    static void DrawMesh(Mesh& mesh, const Matrix4x4& matrix, Material& material, int layer, Camera* camera = nullptr, int subMesh = 0,
                         const PropertyBlock* block = nullptr, bool castsShadows = true);
    static void DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> matrices,
                                  const PropertyBlock* block = nullptr);

    static size_t AllocatedBytes() { return CardMemory::bytes; } // our textures and buffers

    // Adds the graphics steps to one phase or to all: cameras draw in `Render`, the picture is shown at the end.
    static void AddFrameSteps(Phase phase);
    static void AddFrameSteps();
};

} // namespace Engine
