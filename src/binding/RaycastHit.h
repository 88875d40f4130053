/*
 * Hands a physics hit to scripts as a plain table; the conversion goes one way only.
 */
#pragma once

#include "binding/Table.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/Collider.h"

template <> struct Script::Conversion<Engine::RaycastHit> {
    static constexpr Parameter parameter{Kind::Table};
    static Engine::RaycastHit Read(lua_State*, int, const Parameter&) { throw std::logic_error("a hit comes from native code only"); }
    static int Push(lua_State* state, const Engine::RaycastHit& hit, const Parameter&) {
        /* A hit without a collider leaves collider, rigidbody and transform null. When the
           collider hangs on a body, the transform is the body's, so it can belong to another
           object than the collider. */
        Engine::Rigidbody* body = hit.collider ? hit.collider->GetAttachedRigidbody() : nullptr;
        Engine::Transform* transform = body ? body->transform : hit.collider ? hit.collider->transform : nullptr;
        return PlainTable(state)
            .Set("collider", hit.collider)
            .Set("rigidbody", body)
            .Set("transform", transform)
            .Set("point", hit.point)
            .Set("normal", hit.normal)
            .Set("distance", hit.distance)
            .Count();
    }
};
