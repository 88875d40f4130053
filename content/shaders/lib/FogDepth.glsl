// Fog is half as large as the picture, so the middle of its texel lies between texels of the depth. The offset chooses one of them.
uniform sampler2D _CameraDepthTexture;
float DepthAt(vec2 at) { return texture(_CameraDepthTexture, at + 0.25 / vec2(textureSize(_CameraDepthTexture, 0))).r; }
