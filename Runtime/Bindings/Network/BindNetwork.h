#pragma once

/// Gives scripts the BitStream of OnSerializeNetworkView, and the players and views of a session.
void BindNetwork();
