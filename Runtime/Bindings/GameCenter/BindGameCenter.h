#pragma once
void BindGameCenter(); // the natives, and the state behind them
void BindSocial();     // the script classes that call these natives
