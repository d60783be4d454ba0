#pragma once
void BindGameCenter(); // scripts reach the players' service
