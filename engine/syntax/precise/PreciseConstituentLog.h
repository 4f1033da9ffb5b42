#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Precise constituents in the debug log. Nothing is written while the log is off.

enum class TPreciseLogMode {
	BestTree,
	BestTreeWithSemanticSlots, // those that a link may express, where it has none yet
	AllVariants,
	AllVariantsWithModels
};

// Without a title its name stands there. With all variants, those that have been written before become links.
void WritePreciseConstituent(CXmlLog& log, const CPreciseConstituent& constituent,
                             std::optional<std::u16string_view> title = {},
                             TPreciseLogMode mode = TPreciseLogMode::BestTree,
                             CHashSet<const CPreciseConstituent*>* written = nullptr, CNonTreeLinkSpan links = {});
void WriteSubstitutedPreciseConstituent(CXmlLog& log, const CRequiredFillingEntry& entry);
// Whether the viewer shows a quality in its picture of the tree.
enum class TTreePreview : bool { Hidden, Shown };
// Indented, as they stand below a total.
std::u16string_view GetIndentedComponentName(TProperComponent component);
std::u16string_view GetIndentedComponentName(TLinkComponent component);
void WriteProperQuality(CXmlLog& log, const CProperQuality& quality, std::optional<std::u16string_view> title = {},
                        TTreePreview preview = TTreePreview::Hidden);
void WriteLinkQuality(CXmlLog& log, const CLinkQuality& quality, std::optional<std::u16string_view> title = {},
                      TTreePreview preview = TTreePreview::Hidden);
// Into the log of the engine context: why a rule, which may be missing, doesn't join two children.
void LogConjunctionFailure(TCheckFailures failures, const CConjunctionRule* rule, std::u16string_view reason);
