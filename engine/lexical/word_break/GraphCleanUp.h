#pragma once

class CLexicalStructure;

// What is left hanging once words were taken out of a graph.

// Segments that are on no path from its begin to its end. Overlays make no path.
void RemoveUnreachableSegments(CLexicalStructure& structure);
// Overlays whose opening, inside or closing has no path any more.
void RemoveBrokenOverlaySegments(CLexicalStructure& structure);
