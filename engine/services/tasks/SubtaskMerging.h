#pragma once

#include "services/tasks/TaskBlobs.h"

// Makes one list of the results of overlapping subtasks. Of a sentence that several have, the earliest subtask's copy
// stays. Links into the other copies lead into that one afterwards, or go if it reads the word otherwise.
CTaskResultItems MergeSubtaskResults(CArray<CTaskResultItems> groups);
