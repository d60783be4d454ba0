#pragma once

// What happened to the application between two frames. Scripts hear of it in the next frame, once.

void QueueDisplaysUpdatedEvent();
void QueueBannerClickedEvent();
void QueueBannerLoadedEvent();
void QueueInterstitialLoadedEvent();

void DispatchShellEvents(); // the player, every frame
