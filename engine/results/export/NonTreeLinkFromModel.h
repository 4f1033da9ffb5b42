#pragma once

#include "sembra/SemanticSentence.h"
#include "syntax/links/NonTreeLinkModel.h"

// What hosts call a type of link.
SembraEngine::TNonTreeLinkType LinkTypeOfModelKind(TNonTreeLinkType kind);
