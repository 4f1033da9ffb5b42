#pragma once

#include "semantics/structure/Constituent.h"
#include "syntax/links/NonTreeLinkModel.h"

// Where a node hangs, as the models of its links know it.
inline CProformPlace GetProformPlace(const CConstituent& proform)
{
	const auto identity = static_cast<TConstituentIdentity>(proform.ID);
	if (proform.Parent == nullptr)
		return {identity, NoConstituentIdentity, nullptr};
	return {identity, static_cast<TConstituentIdentity>(proform.Parent->ID), proform.GetEntryInParent().SurfaceSlotRef};
}
