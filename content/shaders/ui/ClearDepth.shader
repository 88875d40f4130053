@shader ui/ClearDepth                                   // on a plain image: what comes later lies before all that was there
@queue 3000
@pass Forward
@state colormask 0 zwrite 1 ztest 8 cull 0
@vertex
void main() {
    gl_Position = ToClip(ToWorld(Position));
    gl_Position.z = gl_Position.w;
}
@fragment
void main() {}
