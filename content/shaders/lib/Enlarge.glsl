// Reads a picture of the air that was drawn smaller than the scene. Only texels that lie as deep as this place count, or things would have bright rims.
@include lib/ReducedDepth.glsl
vec4 Around(sampler2D small, vec2 corner, vec2 part, float stride) {            // four texels from this one on
    vec2 size = vec2(textureSize(small, 0));
    float here = EyeDepth(DepthAt(uv)), weights = 0.0;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 4; i++) {
        vec2 step = vec2(i & 1, i >> 1), at = (corner + step * stride + 0.5) / size, share = mix(1.0 - part, part, step);
        float nearer = EyeDepth(DepthAt(at)) / here - 1.0, weight = (share.x * share.y + 0.001) / (0.0001 + nearer * nearer);
        sum += texture(small, at) * weight;
        weights += weight;
    }
    return sum / weights;
}
vec4 Enlarge(sampler2D small) {
    vec2 at = uv * vec2(textureSize(small, 0)) - 0.5;
    return Around(small, floor(at), fract(at), 1.0);
}
