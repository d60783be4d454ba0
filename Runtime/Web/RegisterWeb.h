#pragma once

void RegisterWeb(); // lets lower areas post to the web
