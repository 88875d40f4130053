#include "engine/physics/colliders/CharacterController.h"

#include "engine/physics/Casts.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/platform/Time.h"

#include <btBulletCollisionCommon.h>

namespace Engine {

ENGINE_DESCRIBE(CharacterController) {
    type.Field("center", &CharacterController::center)
        .Field("radius", &CharacterController::radius)
        .Field("height", &CharacterController::height)
        .Field("slopeLimit", &CharacterController::slopeLimit)
        .Field("stepOffset", &CharacterController::stepOffset)
        .OnePerObject();
}

namespace {

// One move of a figure, as a column of spheres.
class Walk {
public:
    Vector3 position; // of the lowest sphere's middle
    int contacts = 0;

    Walk(const CharacterController& figure, const Vector3& middle, const btCapsuleShape& shape)
        : figure(figure), minUp(std::max(std::cos(figure.slopeLimit * Maths::degreesToRadians), 0.1f)),
          radius(static_cast<float>(shape.getRadius())), column(static_cast<float>(shape.getHalfHeight()) * 2),
          spheres(1 + Maths::ToInt(std::min(std::ceil(column / std::max(radius, 0.01f)), 50.0f))) { // scripts may make it any size
        position = middle - Vector3{0, column / 2, 0};
    }

    // The figure goes on from the height of each step that is in its way. In the end it comes down again, as far as it can.
    void GoSideways(Vector3 way) {
        const Vector3 wanted = way;
        const float height = position.y;
        RaycastHit contact;
        for (int i = 0; i < mostContacts && Advance(way, contact); ++i) {
            const Vector3 normal = contact.normal, aside = {normal.x, 0, normal.z};
            if (normal.y >= minUp) { // keeps its heading, also between a wall and ground that leans towards it
                way.y = (hair - Maths::Dot(way, aside)) / normal.y;
                continue;
            }
            if (Climb(contact)) continue;
            contacts |= CharacterController::Sides;
            way.y = 0;
            Slide(way, aside.Normalized());
            if (Maths::Dot(way, wanted) <= 0) break; // a corner
        }
        Fall(position.y - height);
    }

    void GoUp(float way) {
        Vector3 up = {0, way, 0};
        RaycastHit contact;
        if (Advance(up, contact)) contacts |= CharacterController::Above;
    }

    // False unless it comes to stand.
    bool Fall(float way) {
        Vector3 down = {0, std::min(-way, 0.0f), 0};
        RaycastHit contact;
        for (int i = 0; i < mostContacts && Advance(down, contact); ++i) {
            if (contact.normal.y >= minUp || FindStep(contact) > 0) return true;
            Slide(down, contact.normal);
        }
        return false;
    }

private:
    static constexpr int mostContacts = 8;
    static constexpr float gap = 0.001f; // between a figure and what it passes over
    static constexpr float hair = 1e-6f; // so much more than along a surface, so that this one isn't met again
    const CharacterController& figure;
    const float minUp, radius, column;
    const int spheres;

    // Moves up to the first obstacle and leaves the rest in `way`. False if there is none. A figure that is in something a little is put
    // beside it. If ground has risen into its feet, it is put on top.
    bool Advance(Vector3& way, RaycastHit& contact) {
        const float length = way.Magnitude();
        if (!(length > 1e-6f)) return false; // nor if it is no number
        const Vector3 direction = way / length;
        float nearest = length;
        for (int i = 0; i < spheres; ++i) {
            const float slack = radius * (i == 0 && way.y < 0 ? 0.9f : 0.1f);
            const Vector3 middle = position + Vector3{0, column * static_cast<float>(i) / static_cast<float>(std::max(spheres - 1, 1)), 0};
            RaycastHit hit;
            if (Casts::Find(figure, {middle, direction}, radius, slack, nearest, hit) && hit.distance < nearest)
                nearest = hit.distance, contact = hit;
        }
        const bool isGround = contact.normal.y >= minUp;
        const Vector3 out = isGround ? Vector3{0, 1 / contact.normal.y, 0} : contact.normal;
        position += nearest > 0 ? direction * nearest : out * -nearest;
        way = direction * (length - std::max(nearest, 0.0f));
        return nearest < length;
    }

    static void Slide(Vector3& way, const Vector3& normal) { way -= normal * (Maths::Dot(way, normal) - hair); }

    // False if there is no step, or no room above it.
    bool Climb(const RaycastHit& edge) {
        const Vector3 start = position;
        Vector3 up = {0, FindStep(edge), 0};
        if (up.y == 0) return false;
        up.y += gap;
        RaycastHit contact;
        if (!Advance(up, contact)) return true;
        position = start;
        return false;
    }

    // How much the figure must rise to stand behind an edge that it has met. 0 if there is no room for a foot, or if that is too steep or
    // too high above the ground before the edge.
    float FindStep(const RaycastHit& edge) const {
        const float foot = radius * 0.05f, feet = position.y - radius;
        const Vector3 outwards = Vector3{edge.normal.x, 0, edge.normal.z}.Normalized() * (2 * foot);
        const auto findGround = [&](const Vector3& aside, float highest) {
            const Vector3 from = {edge.point.x + aside.x, highest + foot, edge.point.z + aside.z};
            RaycastHit hit;
            const bool isGround = Casts::Find(figure, {from, Vector3::down}, foot, 0, highest - feet, hit) && hit.normal.y >= minUp;
            return isGround ? hit.point.y : -std::numeric_limits<float>::infinity();
        };
        const float before = std::max(findGround(outwards, edge.point.y), feet);
        const float behind = findGround(-outwards, before + figure.stepOffset + gap);
        return behind > edge.point.y - 2 * foot ? std::max(behind, edge.point.y) - feet : 0;
    }
};

} // namespace

int CharacterController::Move(const Vector3& way) {
    PhysicsWorld::Sync();
    if (!GetObject()) return 0;
    const Vector3 middle = FromBullet(GetObject()->getWorldTransform().getOrigin());
    Walk walk(*this, middle, static_cast<const btCapsuleShape&>(*GetObject()->getCollisionShape()));
    const Vector3 start = walk.position;
    walk.GoSideways({way.x, 0, way.z});
    if (way.y > 0)
        walk.GoUp(way.y);
    else if (walk.Fall(-way.y))
        walk.contacts |= Below;
    const Vector3 gone = walk.position - start;
    transform->SetPosition(transform->GetPosition() + gone);
    if (Time::GetDeltaTime() > 0) velocity = gone / Time::GetDeltaTime();
    return walk.contacts;
}

void CharacterController::SetCenter(const Vector3& point) {
    center = point;
    Renew();
}

void CharacterController::SetRadius(float length) {
    radius = length;
    Renew();
}

void CharacterController::SetHeight(float length) {
    height = length;
    Renew();
}

std::unique_ptr<btCollisionShape> CharacterController::MakeShape(const Vector3& scale, Vector3& middle) {
    middle = Maths::Scale(center, scale);
    return CapsuleCollider::Make(radius, height, 1, scale);
}

} // namespace Engine
