#pragma once

/// For draws that wait to be joined with others. GetGfxDevice performs them before it gives the device to anyone else
/// on this thread, so that they seem to have happened when they were asked for. Null when none wait any more; the
/// function says so itself before it draws.
void SetWaitingDraws(void (*perform)());
