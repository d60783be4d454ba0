#pragma once

/// Binds the natives of players, achievements and leaderboards, and starts the state behind them.
void BindGameCenter();
/// Gives scripts GameCenterPlatform, which calls these natives.
void BindSocial();
