#pragma once

/// Which render loop draws a camera's opaque objects. Files hold the numbers.
enum RenderingPath : int {
    kRenderPathFromPlayerSettings = -1, // stored in cameras, but never in effect
    kRenderPathVertexLit,
    kRenderPathForward,
    kRenderPathDeferred,
};
