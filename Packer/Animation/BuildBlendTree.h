#pragma once
#include "Packer/Animation/ControllerPlan.h"

/// For BuildController. The motion's clips are appended to `clips`, and `leaves` says where.
void BuildBlendTree(const MotionPlan& motion, kinetra::BlendTreeConstant& tree, kinetra::LeafInfoConstant& leaves,
                    std::vector<int32_t>& clips, kinetra::Allocator& arena);
