// Reads fog that was drawn smaller than the picture. Only texels that lie as deep as this place count, or things would have bright rims.
@include lib/FogDepth.glsl
uniform sampler2D _MainTex;
vec4 FogAround(vec2 corner, vec2 part, float stride) {  // four texels from this one on
    vec2 size = vec2(textureSize(_MainTex, 0));
    float here = EyeDepth(DepthAt(uv)), weights = 0.0;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 4; i++) {
        vec2 step = vec2(i & 1, i >> 1), at = (corner + step * stride + 0.5) / size, share = mix(1.0 - part, part, step);
        float weight = (share.x * share.y + 0.0001) / (0.01 + abs(EyeDepth(DepthAt(at)) - here) / here);
        sum += texture(_MainTex, at) * weight;
        weights += weight;
    }
    return sum / weights;
}
vec4 Fog() {
    vec2 at = uv * vec2(textureSize(_MainTex, 0)) - 0.5;
    return FogAround(floor(at), fract(at), 1.0);
}
