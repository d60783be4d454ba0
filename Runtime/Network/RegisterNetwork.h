#pragma once

void RegisterNetwork();
