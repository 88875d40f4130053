/*
 * Works out which part of the world a light's shadow map has to cover, and the matrices to draw it
 * with. For a directional light, a slice of the camera's view becomes a sphere, the sphere a box
 * of planes along the light, and the nearest caster inside those planes decides where the depth
 * range begins. A spot light takes its frustum from its own pose, angle and range. Both ask the
 * same caster search, whose infinite result means that there is nothing to draw.
 */
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/scene/CullingData.h"

#include <limits>

namespace Engine {

namespace {

// A part of the view between two distances, and the sphere around it: as far from its near corners as from the far ones. A corner at the
// distance d is d * sqrt(k) from the axis.
struct Slice {
    float center, radius; // its place along the view

    Slice(const Camera& camera, float near, float far) {
        // Keeps the slice from being empty or reversed, as when the shadow distance is shorter
        // than the near plane.
        far = std::max(far, near + 0.01f);
        const float tangent = std::tan(camera.fieldOfView * Maths::degreesToRadians / 2), aspect = camera.GetAspect();
        const float k = tangent * tangent * (1 + aspect * aspect); // squared
        if (camera.orthographic) {
            center = (near + far) / 2;
            radius = Vector3{camera.orthographicSize * aspect, camera.orthographicSize, (far - near) / 2}.Magnitude();
        } else if (k >= (far - near) / (far + near)) { // the far corners alone count
            center = far;
            radius = far * std::sqrt(k);
        } else {
            // This middle is equally far from near and far corners. With near 10, far 30 and k
            // 0.25 it lies at 25, and the radius is sqrt(1000) / 2, about 15.81. From k = 0.5 on
            // it would lie at or beyond the far end, which is the case above.
            center = (far + near) * (1 + k) / 2;
            radius = std::sqrt((far - near) * (far - near) + 2 * (far * far + near * near) * k + (far + near) * (far + near) * k * k) / 2;
        }
        // Rounding up keeps the corners inside. The size of a texel follows from the radius, so
        // tiny differences in the sum must not reach it.
        radius = std::ceil(radius * 16) / 16; // steady under a moving camera
    }
};

} // namespace

bool CullingResults::Data::Casts(const Renderer& renderer, const Light& light) const {
    return renderer.CastsShadows() && renderer.GetDrawnLayers() & light.renderingLayerMask &&
           parameters.Shows(renderer.GetLayer(), renderer.onlyCamera);
}

// Gives the least distance along the light's direction at which a caster's box begins, measured
// from the world's origin and not from the light. Infinity means that no caster was found.
float CullingResults::Data::FindNearestCaster(const FrustumPlanes& planes, const Light& light) const {
    const Vector3 direction = light.transform->GetForward();
    float nearest = std::numeric_limits<float>::infinity();
    for (const Renderer* caster : RendererTable::FindCasters(planes)) {
        if (!Casts(*caster, light)) continue;
        const Bounds box = RendererTable::BoxOf(*caster);
        // The box's half length along the direction: for (0.6, 0, 0.8) and extents of 1 it is 1.4,
        // so a middle at 10 begins at 8.6.
        const Vector3 reach = Vector3::Each([](float d, float e) { return std::abs(d) * e; }, direction, box.extents);
        nearest = std::min(nearest, Maths::Dot(box.center, direction) - reach.Sum());
    }
    return nearest;
}

bool CullingResults::GetShadowCasterBounds(int light, Bounds& out) const {
    const RendererTable& table = RendererTable::Latest();
    const Vector3 eye = data->parameters.camera->transform->GetPosition();
    bool isFirst = true;
    for (size_t i = 0; i < table.GetCount(); ++i) {
        if (!table.owner[i] || !data->Casts(*table.owner[i], *data->lights[static_cast<size_t>(light)].light)) continue;
        const Bounds box = table.At(i);
        // The gap from the eye to the box on each axis, 0 where the eye is within its range. A
        // large box thus counts by its nearest point, not by its middle.
        const Vector3 gap = Vector3::Each([](float a, float e) { return std::max(std::abs(a) - e, 0.0f); }, eye - box.center, box.extents);
        if (gap.Magnitude() > data->parameters.shadowDistance) continue;
        if (std::exchange(isFirst, false))
            out = box;
        else
            out.Encapsulate(box);
    }
    return !isFirst;
}

bool CullingResults::ComputeDirectionalShadowMatrices(int light, int split, int count, const Vector3& ratios, int resolution,
                                                      float nearPlane, Matrix4x4& view, Matrix4x4& projection, ShadowSplit& out) const {
    const Camera& camera = *data->parameters.camera;
    const float distance = std::min(data->parameters.shadowDistance, camera.farClipPlane);
    // The ratios are the ends of all splits but the last, so three of them serve four splits at
    // most. With a distance of 100 and ratios 0.1, 0.3 and 0.6, split 1 goes from 10 to 30.
    const auto end = [&](int i) { return i < 0 ? camera.nearClipPlane : i >= count - 1 ? distance : (&ratios.x)[i] * distance; };
    const Slice slice(camera, end(split - 1), end(split));
    out.center = camera.transform->GetPosition() + camera.transform->GetForward() * slice.center;
    out.radius = slice.radius;

    // Five texels a side stay free: for the caller's border, and because the middle moves by whole texels only.
    const float halfWidth = slice.radius * static_cast<float>(resolution) / static_cast<float>(resolution - 10);
    // A radius of 507 at a resolution of 1024 gives a half width of 512 and texels of 1. The
    // resolution must be above 10.
    const float texel = 2 * halfWidth / static_cast<float>(resolution);
    const Light& sun = *data->lights[static_cast<size_t>(light)].light;
    const Quaternion turn = sun.transform->GetRotation();
    const Vector3 right = turn * Vector3::right, up = turn * Vector3::up, forward = turn * Vector3::forward;
    // Without whole steps the edges of shadows would crawl whenever the camera moves. With texels
    // of 0.5, 7.3 becomes 7.5.
    const auto snap = [&](const Vector3& axis) { return Maths::Round(Maths::Dot(out.center, axis) / texel) * texel; };
    const float x = snap(right), y = snap(up), farSide = Maths::Dot(out.center, forward) + slice.radius;
    // Whatever stands inside of all these planes can cast a shadow into the sphere. There is no plane on the light's side.
    out.planes = {
        Plane{right, halfWidth - x}, Plane{-right, halfWidth + x}, Plane{up, halfWidth - y}, Plane{-up, halfWidth + y}, Plane{{}, 0},
        Plane{-forward, farSide}};
    const float nearest = data->FindNearestCaster(out.planes, sun);
    // The sphere and planes in `out` are set by now, but the matrices are left as they were.
    if (nearest == std::numeric_limits<float>::infinity()) return false;

    // The range begins `nearPlane` before the first caster: with 20, 2 and a far side at 80 it
    // starts at 18 and is 62 deep.
    const float start = nearest - nearPlane;
    view = Matrix4x4::Scale({1, 1, -1}) * Matrix4x4::TRS(right * x + up * y + forward * start, turn, Vector3::one).Inverse();
    projection = Matrix4x4::Ortho(-halfWidth, halfWidth, -halfWidth, halfWidth, 0, farSide - start);
    return true;
}

bool CullingResults::ComputeSpotShadowMatrices(int light, Matrix4x4& view, Matrix4x4& projection, ShadowSplit& out) const {
    const Light& spot = *data->lights[static_cast<size_t>(light)].light;
    const Matrix4x4 pose = Matrix4x4::TRS(spot.transform->GetPosition(), spot.transform->GetRotation(), Vector3::one);
    view = Matrix4x4::Scale({1, 1, -1}) * pose.Inverse();
    projection = Matrix4x4::Perspective(spot.spotAngle, 1, spot.shadowNearPlane, spot.range);
    // The planes need both matrices, so here everything is filled in even if the result is false.
    out = {spot.transform->GetPosition(), spot.range, GeometryUtility::CalculateFrustumPlanes(projection * view)};
    return data->FindNearestCaster(out.planes, spot) != std::numeric_limits<float>::infinity();
}

} // namespace Engine
