#pragma once

#include "sembra/SemanticSentence.h"
#include "syntax/links/NonTreeLinkModel.h"

// What hosts call a type of link, and the way back. Another number is an internal error.
SembraEngine::TNonTreeLinkType LinkTypeOfModelKind(TNonTreeLinkType kind);
TNonTreeLinkType ModelKindOfLinkType(SembraEngine::TNonTreeLinkType type);
