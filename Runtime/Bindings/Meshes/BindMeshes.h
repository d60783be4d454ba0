#pragma once

void BindMeshes();
