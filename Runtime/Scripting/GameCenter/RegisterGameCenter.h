#pragma once
void RegisterGameCenter(); // scripts reach the players' service
