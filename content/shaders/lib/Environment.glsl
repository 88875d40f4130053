// What a smooth surface mirrors without a picture of its own: the probes that the draw brings along, or an even light. Linear.
uniform vec4 _GlossyEnvironmentColor, SpecCube0_HDR, SpecCube1_HDR, SpecCube0_BoxMin;
uniform samplerCube SpecCube0, SpecCube1;
vec3 Mirrored(vec3 direction, float smoothness) {
    vec3 around = ToLinear(_GlossyEnvironmentColor.rgb);
    if (SpecCube0_HDR.x == 0.0) return around;
    float level = (1.0 - smoothness) * log2(float(textureSize(SpecCube0, 0).x)), share = SpecCube0_BoxMin.w;
    vec3 c = ToLinear(textureLod(SpecCube0, direction, level).rgb) * SpecCube0_HDR.x;
    if (share >= 1.0) return c;
    if (SpecCube1_HDR.x != 0.0) around = ToLinear(textureLod(SpecCube1, direction, level).rgb) * SpecCube1_HDR.x;
    return mix(around, c, share);
}
