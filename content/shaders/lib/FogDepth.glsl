// The texels of fog that is half as large as the picture have their middles between those of the depth: a nudge decides for one.
uniform sampler2D _CameraDepthTexture;
float DepthAt(vec2 at) { return texture(_CameraDepthTexture, at + 0.25 / vec2(textureSize(_CameraDepthTexture, 0))).r; }
