// Between the main camera and the place that is kept in view, materials with ENABLE_VIEW_HOLE have a hole with gaps at its rim. Figures have gaps all over
// there, or one would see them without heads. So has the one at that place when the camera comes close.
@keywords ENABLE_VIEW_HOLE
@include lib/Gaps.glsl
#if defined(ENABLE_VIEW_HOLE) || defined(SKINNED)
#define VIEW_HOLE
uniform vec4 _KeptInView;                                                       // how far around it one sees: w; 0: nothing is kept in view

// How much of the surface there is at a point.
float ShareAt(vec3 point, vec3 way) {
    vec3 to = point - _WorldSpaceCameraPos.xyz;
    float reach = length(way), along = dot(to, way) / reach, aside = length(to - way * (along / reach));
    return max(smoothstep(0.6, 1.0, aside / _KeptInView.w), smoothstep(reach - 1.0, reach - 0.4, along));
}

bool IsInViewHole(vec3 world, vec2 pixel) {
    if (_KeptInView.w <= 0.0 || CameraParams.w == 0.0) return false;
    vec3 eye = _WorldSpaceCameraPos.xyz, way = _KeptInView.xyz - eye;
    float share = ShareAt(world, way);
#ifdef SKINNED
    vec3 feet = ToWorld(vec3(0.0));
    float part = clamp(dot(feet.xz - eye.xz, way.xz) / dot(way.xz, way.xz), 0.0, 1.0);
    vec3 nearest = vec3(feet.x, clamp(eye.y + way.y * part, feet.y, feet.y + 1.8), feet.z); // of a grown man to the way
    bool isKept = distance(feet.xz, _KeptInView.xz) < 0.6 * _KeptInView.w;
    share = isKept ? mix(0.3, 1.0, smoothstep(0.7, 1.4, length(way))) : mix(0.25, 1.0, min(share, ShareAt(nearest, way)));
#endif
    return IsGap(share, pixel);
}
#endif
