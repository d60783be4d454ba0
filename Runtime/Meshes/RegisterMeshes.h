#pragma once

void RegisterMeshes();
