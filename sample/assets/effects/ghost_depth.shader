// Drawn before the ghosts themselves: hides what lies inside them. The faintest hide nothing, as brighter ones may be behind.
@shader Sample/GhostDepth
@property _Alpha float 1
@queue 2999
@pass Forward
@state colormask 0 offset 0 2
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform float _Alpha;
void main() {
    if (_Alpha < 0.25) discard;
}
