#pragma once
void BindGameCenter(); // scripts reach the players' service
void BindSocial();     // the script classes that its natives serve
