#pragma once

class CConstituentHypothesis;
class CXmlLog;

// What a finished hypothesis has chosen for each node, and what spoke for it. Children are known only to hypotheses
// that were made while the log was on.
void WriteHypothesis(CXmlLog& log, const CConstituentHypothesis& hypothesis);
