#pragma once

/// Gives scripts the loading of levels.
void BindPlayer();
