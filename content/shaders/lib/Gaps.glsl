// Surfaces that are partly there have gaps, evenly spread over the pixels.
const mat4 gaps = mat4(0, 12, 3, 15, 8, 4, 11, 7, 2, 14, 1, 13, 10, 6, 9, 5);
bool IsGap(float share, vec2 pixel) {                                           // of the surface; 1: none
    ivec2 p = ivec2(pixel) & 3;
    return share * 16.0 <= gaps[p.y][p.x];
}
