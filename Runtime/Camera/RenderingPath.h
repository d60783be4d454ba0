#pragma once

/// Which render loop draws a camera's opaque objects. Files hold the numbers.
enum RenderingPath : int {
    kRenderPathFromPlayerSettings = -1, // only as a camera's stored wish
    kRenderPathVertexLit,
    kRenderPathForward,
    kRenderPathDeferred,
};
