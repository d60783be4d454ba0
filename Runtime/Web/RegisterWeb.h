#pragma once

void RegisterWeb();
