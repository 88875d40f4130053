// Drawn before the ghosts themselves: hides what lies inside them. The faintest and the nearest hide nothing, as brighter ones may be behind.
@shader Sample/GhostDepth
@property _Alpha float 1
@queue 2999
@pass Forward
@state colormask 0 offset 0 2
@vertex
out vec3 world;
void main() { world = ToWorld(Position); gl_Position = ToClip(world); }
@fragment
in vec3 world;
uniform float _Alpha;
void main() {
    if (_Alpha < 0.25 || distance(_WorldSpaceCameraPos.xyz, world) < 2.5) discard;
}
