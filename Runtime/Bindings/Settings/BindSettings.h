#pragma once

/// Gives scripts the time, their preferences and the active colour space.
void BindSettings();
