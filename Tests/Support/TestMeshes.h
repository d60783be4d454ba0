#pragma once

class Mesh;

/// Unit cells in the xy plane, from the origin, facing -z; with normals and uv0. Needs RegisterMeshes.
Mesh& MakeGridMesh(int columnsOfVertices = 2, int rowsOfVertices = 2);

void AddTangentsColorsAndUv1(Mesh& mesh);

/// Bones in a row along x, one unit apart. Each vertex hangs on the bone at its x by 3/4 and on the next by 1/4; after
/// the last comes the first.
void AddSkin(Mesh& mesh, int boneCount);

/// "Lift" moves vertex 0 up: by 1 at weight 50, by 4 at 100. "Push" moves vertex 1 along z, by 2 at 100.
void AddBlendShapes(Mesh& mesh);
