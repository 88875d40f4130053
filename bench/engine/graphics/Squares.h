#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/GL.h"

// A field of many small squares in a few colours, drawn by the plainest means: what our own ways are measured against. Squares and target
// are small, so that the software driver's pixels hide nothing.
struct Squares {
    static constexpr size_t materialCount = 50, drawCount = 2000;

    static Engine::Matrix4x4 MatrixOf(size_t square); // in a picture from -1 to 1
    static size_t MaterialOf(size_t square) { return square * materialCount / drawCount; }
    static size_t MixedMaterialOf(size_t square) { return square % materialCount; } // each another one than its neighbour
    static std::vector<Engine::Ref<Engine::Material>> MakeMaterials();
    static void OpenDevice();
};

class PlainSquares {
public:
    PlainSquares();
    void Draw(size_t (*materialOf)(size_t) = &Squares::MaterialOf);

private:
    GLuint program;
    GLint matrix, tint;
    std::array<GLuint, Squares::materialCount> textures;
};
