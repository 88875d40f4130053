/*
 * Turns a height field into ground for Bullet. Read checks the field and copies it, and MakeShape
 * builds the shape from the copy, so rebuilding never looks at the field again.
 */
#include "engine/physics/colliders/HeightFieldCollider.h"

#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldShape.h"
#include "engine/platform/Debug.h"

namespace Engine {

ENGINE_DESCRIBE(HeightFieldCollider) { type.Field("heightField", &HeightFieldCollider::heightField); }

void HeightFieldCollider::SetHeightField(HeightField* field) {
    heightField = field;
    Read();
    Renew();
}

void HeightFieldCollider::Read() {
    isRead = true;
    // Zero means no ground; the real value is set last, once everything else has been copied.
    resolution = 0;
    if (!heightField || !heightField->GetResolution()) return;
    const HeightField& field = *heightField;
    const auto side = static_cast<size_t>(std::max(field.GetResolution(), 0));
    // An undefined height fails both comparisons and so counts as damage too. Three heights a side
    // need 9 heights, and 4 holes if there are any; holes of another number are ignored.
    const bool isSound = side > 1 && field.GetHeights().size() == side * side && field.size.x > 0 && field.size.y > 0 && field.size.z > 0 &&
                         std::ranges::all_of(field.GetHeights(), [](float height) { return height >= 0 && height <= 1; });
    if (!isSound) return Debug::LogError("[HeightFieldCollider]Read, " + field.name + " is damaged", this);
    size = field.size;
    heights = field.GetHeights();
    holes = field.holes.size() == (side - 1) * (side - 1) ? field.holes : std::vector<bool>();
    resolution = field.GetResolution();
}

std::unique_ptr<btCollisionShape> HeightFieldCollider::MakeShape(const Vector3&, Vector3& middle) {
    // Catches a field that did not come through SetHeightField.
    if (!isRead) Read();
    const bool isOneHole = !holes.empty() && std::ranges::all_of(holes, [](bool isHole) { return isHole; });
    if (!resolution || isOneHole) return nullptr;
    // With size (10, 4, 10) and 3 heights a side, a cell is 5 wide and Bullet's ground reaches
    // from -5 to 5; a middle of (5, 2, 5) moves its corner to the object's place.
    middle = size / 2; // where Bullet has the origin
    const double cells = resolution - 1;
    // The shape refers to these two lists, so a change of them must be followed by Renew.
    auto shape = std::make_unique<HeightFieldShape>(resolution, heights, holes);
    shape->setLocalScaling({size.x / cells, size.y, size.z / cells});
    shape->setMargin(0); // else boxes rest above the ground
    shape->buildAccelerator();
    return shape;
}

} // namespace Engine
