#pragma once

void BindMeshRenderers();
