#pragma once
void RegisterDevice(); // touches, controllers, sensors, notifications, keyboard and what is downloaded
