#include "modules/text/Edit.h"

using namespace Text;

BRINDLE_THREAD_LOCAL CEdit* CEdit::current = nullptr;

CEdit::~CEdit()
{
	current = nullptr; // what is taken back is no change of its own
	for (; !changes.empty(); changes.pop_back())
		changes.back()->TakeBack();
	current = outer;
}

// An outer edit may still fail.
void CEdit::Finish()
{
	if (outer != nullptr)
		outer->changes.insert(outer->changes.end(), std::make_move_iterator(changes.begin()),
		                      std::make_move_iterator(changes.end()));
	changes.clear();
}
