// For pictures of the air that are drawn smaller than the scene. The middle of their texels may lie between pixels of the depth: always the
// same one counts, as a mean of near and far would be a place where nothing is.
uniform sampler2D _CameraDepthTexture;
float DepthAt(vec2 at) {
    ivec2 size = textureSize(_CameraDepthTexture, 0);
    return texelFetch(_CameraDepthTexture, clamp(ivec2(at * vec2(size) + 0.25), ivec2(0), size - 1), 0).r;
}
