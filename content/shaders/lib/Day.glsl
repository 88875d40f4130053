// What the hour makes of colours that no light falls on, such as those of the sky.
uniform vec4 _DayNightColor;                                                    // alpha 0: no day passes

vec3 OfHour(vec3 c) { return _DayNightColor.a > 0.0 ? c * _DayNightColor.rgb : c; }
vec3 Dimmed(vec3 c) { return min(c, OfHour(c)); }                               // mist never shines by itself
