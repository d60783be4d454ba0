#pragma once

/// Postpones draws, so that they can share draw calls with later ones. GetGfxDevice() calls `perform` before it returns
/// the device to any code on this thread, which therefore finds them drawn. `perform` must first remove itself by
/// passing null, since it calls GetGfxDevice() too.
void SetWaitingDraws(void (*perform)());
