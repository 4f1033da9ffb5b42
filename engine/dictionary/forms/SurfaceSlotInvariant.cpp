/*
 * Writes an invariant to the XML log as one node with its link, substitutes, identifier and
 * weight; for a null invariant, or when OpenObjectNode returns false, it writes and closes nothing
 * itself.
 */
#include "dictionary/forms/SurfaceSlotInvariant.h"

#include "dictionary/file/ObjectLog.h"

void WriteSurfaceSlotInvariant(CXmlLog& log, const CSurfaceSlotInvariant* invariant)
{
	if (invariant == nullptr || !OpenObjectNode(log, invariant, u"SurfaceSlotInvariant", u"Invariant"))
		return;
	WriteObjectTarvikLink(log, invariant);
	WriteObjectList(log, CSemanticDictionary::Of(invariant), u"PreferredSubstitutes",
	                TDictionaryObjectType::SurfaceSlotInvariant, invariant->GetPreferredSubstitutes());
	WriteTarvikId(log, invariant);
	log.AddStringAttribute(u"Weight", FixedPointToString(invariant->GetWeight()));
	log.CloseNode();
}
