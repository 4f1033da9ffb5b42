#pragma once

class CLexeme;
class CSynthesisModel;

// Narrows a model to one of its lexemes, with the capital letter that this has or hasn't. Where the answer is false the
// model may be narrowed in part.
bool LexemeFitsModel(CSynthesisModel& model, const CLexeme& lexeme);
// The same for a lexeme that the host gives.
bool GivenLexemeFitsModel(CSynthesisModel& model, const CLexeme& lexeme);
