#pragma once
#include "Packer/Animation/ControllerPlan.h"

/// Compiles a motion for BuildController. It appends the motion's clips to `clips`, and lists them in `leaves`.
void BuildBlendTree(const MotionPlan& motion, kinetra::BlendTreeConstant& tree, kinetra::LeafInfoConstant& leaves,
                    std::vector<int32_t>& clips, kinetra::Allocator& arena);
