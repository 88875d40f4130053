// What a smooth surface mirrors without a picture of its own: the probes that the draw brings along, or an even light. Linear.
uniform vec4 _GlossyEnvironmentColor, SpecCube0_HDR, SpecCube1_HDR, SpecCube0_BoxMin, SpecCube0_BoxMax, SpecCube1_BoxMin, SpecCube1_BoxMax;
uniform samplerCube SpecCube0, SpecCube1;
vec3 FromProbe(samplerCube probe, vec4 hdr, vec3 direction, float smoothness) {
    return ToLinear(textureLod(probe, direction, (1.0 - smoothness) * log2(float(textureSize(probe, 0).x))).rgb) * hdr.x;
}
vec3 Mirrored(vec3 direction, float smoothness) {
    vec3 around = ToLinear(_GlossyEnvironmentColor.rgb);
    if (SpecCube0_HDR.x == 0.0) return around;
    vec3 c = FromProbe(SpecCube0, SpecCube0_HDR, direction, smoothness);
    float share = SpecCube0_BoxMin.w;
    if (share >= 1.0) return c;
    if (SpecCube1_HDR.x != 0.0) around = FromProbe(SpecCube1, SpecCube1_HDR, direction, smoothness);
    return mix(around, c, share);
}
// The same on land, which is wider than the boxes of probes: each counts only above and below its own, and fades in the last metre.
float ShareOf(vec3 world, vec4 low, vec4 high) {
    vec2 inside = min(world.xz - low.xz, high.xz - world.xz);
    return clamp(min(inside.x, inside.y), 0.0, 1.0);
}
vec3 MirroredOnLand(vec3 world, vec3 direction, float smoothness) {
    vec3 c = ToLinear(_GlossyEnvironmentColor.rgb);
    float first = ShareOf(world, SpecCube0_BoxMin, SpecCube0_BoxMax), second = ShareOf(world, SpecCube1_BoxMin, SpecCube1_BoxMax);
    if (second > 0.0) c = mix(c, FromProbe(SpecCube1, SpecCube1_HDR, direction, smoothness), second);
    if (first > 0.0) c = mix(c, FromProbe(SpecCube0, SpecCube0_HDR, direction, smoothness), first);
    return c;
}
