#pragma once

/// Gives scripts keys, buttons and axes.
void BindInput();
