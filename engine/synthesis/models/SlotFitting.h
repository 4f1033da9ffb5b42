#pragma once

#include "dictionary/forms/SurfaceSlot.h"

#include <memory>

class CConstituent;
class CSynthesisModel;

// Who could not follow.
enum class TSlotFitting { Done, ModelFailed, ChildFailed, ChildModelFailed, ParentFailed };

// Gives a node a model, narrowed so that the open slots of some types are all filled. Its children, and the value of
// its parent, are narrowed to what agrees with it. Where that fails nothing changes.
TSlotFitting FitModelToFilledSlots(CConstituent& node, std::unique_ptr<CSynthesisModel> model, CSurfaceSlotTypes types,
                                   std::span<const std::uint16_t> filledSlots);
