#include "dictionary_writer/RegularExpressions.h"
#include "languages/russian/Russian.h"

// «1 книга», «3 книги», «5 книг»: a number is read to its last digit, and that decides. In fractions it is a part that
// is counted: «3,5 книги».
void Russian::DescribeNumbersInDigits(CLanguage& russian)
{
	using DictionaryWriter::CLexemeDescription;
	const CLexemeDescription anyNumber = russian.Word(u"#Number");
	const auto add = [&](std::u16string_view reading, CLanguage::TNames patterns) -> CLexemeDescription& {
		CLexemeDescription number = anyNumber;
		number.Grammemes.push_back(russian.Grammar.Grammeme(reading));
		for (const std::u16string_view pattern : patterns)
			number.Patterns.push_back(DictionaryWriter::AddRegularExpression(russian.Image, pattern));
		number.IsExclusivePattern = true;
		return russian.Lexemes.Add(std::move(number));
	};

	const std::u16string any = u"[ ,./0-9\u00A0\u202F]*";
	const std::u16string before = u"([ ,0-9\u00A0\u202F]*[ 0-9\u00A0\u202F])?"; // the last digits of a whole number
	add(u"DigitOne", {u"1"});
	add(u"LikeOne", {before + u"[02-9]1"});
	add(u"LikeTwo", {u"[2-4]", before + u"[02-9][2-4]", any + u"[,./][0-9][0-9]?", any + u"[./][0-9][0-9][0-9]+"});
	add(u"LikeFive", {u"[05-9]", before + u"[02-9][05-9]", before + u"1[0-9]"});
	// In another language "1,000" is a thousand.
	CLexemeDescription& longFraction = add(u"LikeTwo", {any + u",[0-9][0-9][0-9]+"});
	longFraction.BadVariantsForSynthesis.assign(longFraction.LexicalVariants.begin(),
	                                            longFraction.LexicalVariants.end());
}
