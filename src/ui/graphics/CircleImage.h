#pragma once

#include "engine/ui/graphics/Image.h"

// Pictures cut to a disc, or to a slice of one that begins at the left and runs counter-clockwise.

namespace Kestrom {

class CircleImage : public UI::Image {
    ENGINE_TYPE(CircleImage, UI::Image)

public:
    int fillPercent = 100;

    int GetSegmentCount() const { return segmentCount; }
    void SetSegmentCount(int count);

    void FillMesh(UI::MeshBuilder& mesh) override;

private:
    int segmentCount = 36; // straight pieces of the whole rim
};

// Shows all of its texture.
class CircleRawImage : public UI::RawImage {
    ENGINE_TYPE(CircleRawImage, UI::RawImage)

public:
    int fillPercent = 100;

    int GetSegmentCount() const { return segmentCount; }
    void SetSegmentCount(int count);

    void FillMesh(UI::MeshBuilder& mesh) override;

private:
    int segmentCount = 36;
};

} // namespace Kestrom
