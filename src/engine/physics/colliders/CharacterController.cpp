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

struct Contact {
    Vector3 normal, point;
};

// One move of a figure, as a column of spheres. They are thinner than the figure, so that what it touches, or stands in by a little, still
// holds it.
class Walk {
public:
    Vector3 position; // of the lowest sphere's middle
    int contacts = 0;

    Walk(const CharacterController& figure, const Vector3& middle, const btCapsuleShape& shape)
        : figure(figure), minUp(std::cos(figure.slopeLimit * Maths::degreesToRadians)),
          margin(static_cast<float>(shape.getRadius()) * 0.1f), radius(static_cast<float>(shape.getRadius()) - margin),
          column(static_cast<float>(shape.getHalfHeight()) * 2),
          spheres(1 + static_cast<int>(std::ceil(column / std::max(radius, 0.01f)))) {
        position = middle - Vector3{0, column / 2, 0};
    }

    void GoSideways(const Vector3& way) {
        bool isBlocked = false, isStillBlocked = false;
        const Vector3 start = position, straight = Slide(start, way, isBlocked);
        position = straight;
        if (!isBlocked) return;
        contacts |= CharacterController::Sides;
        // Once more from higher up, and down again, if that leads further onto a step that is not too high.
        Vector3 raised = start, up = {0, figure.stepOffset, 0};
        Contact contact;
        Advance(raised, up, contact);
        Vector3 over = Slide(raised, way, isStillBlocked), down = {0, start.y - raised.y, 0};
        const auto distance = [&](const Vector3& end) { return Vector2{end.x - start.x, end.z - start.z}.Magnitude(); };
        if (!Advance(over, down, contact) || !IsGround(contact) || distance(over) < distance(straight) + 1e-4f) return;
        if (contact.point.y > start.y - radius - margin + figure.stepOffset + 1e-3f) return;
        position = over;
        if (!isStillBlocked) contacts &= ~CharacterController::Sides;
    }

    void GoUp(float way) {
        Vector3 up = {0, way, 0};
        Contact contact;
        if (Advance(position, up, contact)) contacts |= CharacterController::Above;
    }

    void GoDown(float way) {
        Vector3 down = {0, -way, 0};
        Contact contact;
        for (int i = 0; i < mostSlides && Advance(position, down, contact); ++i) {
            if (IsGround(contact)) {
                contacts |= CharacterController::Below;
                return;
            }
            down -= contact.normal * Maths::Dot(down, contact.normal);
        }
    }

private:
    static constexpr int mostSlides = 4;
    const CharacterController& figure;
    const float minUp, margin, radius, column;
    const int spheres;

    // Moves up to the first obstacle and leaves the rest in `way`. False if there is none. A figure inside something is put beside it.
    bool Advance(Vector3& from, Vector3& way, Contact& contact) const {
        const float length = way.Magnitude();
        if (!(length > 1e-6f)) return false; // nor if it is no number
        const Vector3 direction = way / length;
        float nearest = length;
        for (int i = 0; i < spheres; ++i) {
            const Vector3 middle = from + Vector3{0, spheres > 1 ? column * static_cast<float>(i) / static_cast<float>(spheres - 1) : 0, 0};
            const Query query = {length + 4 * margin, -1, QueryTriggerInteraction::Ignore};
            RaycastHit hit;
            if (!Casts::Find({middle, direction}, radius, {&hit, 1}, query, &figure)) continue;
            const float distance = hit.distance + margin / Maths::Dot(hit.normal, direction); // when the figure itself touches it
            if (distance < nearest) nearest = distance, contact = {hit.normal, hit.point};
        }
        if (nearest >= length) {
            from += way;
            return false;
        }
        from += nearest > 0 ? direction * nearest : contact.normal * (Maths::Dot(direction, contact.normal) * nearest);
        way = direction * (length - std::max(nearest, 0.0f));
        return true;
    }

    Vector3 Slide(Vector3 from, Vector3 way, bool& isBlocked) const {
        const Vector3 wanted = way;
        Contact contact;
        for (int i = 0; i < mostSlides && Advance(from, way, contact); ++i) {
            Vector3 normal = contact.normal;
            if (normal.y < minUp) {
                isBlocked = true;
                normal = Vector3{normal.x, 0, normal.z}.Normalized();
            }
            way -= normal * Maths::Dot(way, normal);
            if (Maths::Dot(way, wanted) <= 0) break; // a corner
        }
        return from;
    }

    // Whether the figure can stand there. On the edge of a step the step's face counts, as the contact leans away from it.
    bool IsGround(const Contact& contact) const {
        if (contact.normal.y >= minUp) return true;
        const Vector3 inwards = Vector3{contact.normal.x, 0, contact.normal.z}.Normalized() * -0.01f;
        RaycastHit hit;
        const Query query = {0.1f, -1, QueryTriggerInteraction::Ignore};
        return Casts::Find({contact.point + inwards + Vector3{0, 0.05f, 0}, Vector3::down}, 0, {&hit, 1}, query, &figure) &&
               hit.normal.y >= minUp;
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
    else
        walk.GoDown(-way.y);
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
