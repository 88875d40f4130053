// Between the main camera and the place that is kept in view, materials with ENABLE_VIEW_HOLE have a hole with gaps at its rim. So have figures, of which
// those at that place thin out when the camera comes close.
@keywords ENABLE_VIEW_HOLE
@include lib/Gaps.glsl
#if defined(ENABLE_VIEW_HOLE) || defined(SKINNED)
#define VIEW_HOLE
uniform vec4 _KeptInView;                                                       // how far around it one sees: w; 0: nothing is kept in view

bool IsInViewHole(vec3 world, vec2 pixel) {
    float radius = _KeptInView.w;
    if (radius <= 0.0 || CameraParams.w == 0.0) return false;
    vec3 way = _KeptInView.xyz - _WorldSpaceCameraPos.xyz, to = world - _WorldSpaceCameraPos.xyz;
    float reach = length(way), along = dot(to, way) / reach, aside = length(to - way * (along / reach));
    float share = max(smoothstep(0.6, 1.0, aside / radius), smoothstep(reach - 1.0, reach - 0.4, along));
#ifdef SKINNED
    if (distance(world, _KeptInView.xyz) < 1.5 * radius) share = mix(0.3, 1.0, smoothstep(0.7, 1.4, reach));    // evenly, or one would see into them
#endif
    return IsGap(share, pixel);
}
#endif
