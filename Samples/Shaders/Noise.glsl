// From 0 to 1 for each cell of a grid. It uses no sine, whose last digits differ between devices.
float Hash(vec2 cell) {
    vec3 p = fract(cell.xyx * 0.1031);
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

// Value noise, from 0 to 1, with features of size 1.
float Noise(vec2 place) {
    vec2 cell = floor(place);
    vec2 blend = smoothstep(0.0, 1.0, place - cell);
    float low = mix(Hash(cell), Hash(cell + vec2(1.0, 0.0)), blend.x);
    float high = mix(Hash(cell + vec2(0.0, 1.0)), Hash(cell + vec2(1.0, 1.0)), blend.x);
    return mix(low, high, blend.y);
}
