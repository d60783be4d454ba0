#pragma once
void RegisterDevice(); // touches, controllers, sensors, notifications, the keyboard and the download cache
