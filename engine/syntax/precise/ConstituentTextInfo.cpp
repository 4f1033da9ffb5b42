/*
 * Writes a constituent's place in the source text and its rendering settings into the debug log as
 * two strings, and does nothing when the log is off.
 */
#include "syntax/precise/ConstituentTextInfo.h"

#include "dictionary/file/ObjectLog.h"
#include "foundation/XmlLog.h"

void WriteSourceTextInfo(CXmlLog& log, const CConstituentTextInfo& info)
{
	if (!log.IsEnabled())
		return;
	// Punctuators are put in only where they have text, in the order of the source: a segment
	// "word" at 4 to 8 with a comma behind it gives word(4-8,',').
	CUnicodeString place = info.Word.SegmentText + u"(";
	if (!info.LeftPunctuator.Text.empty())
		place += u"'" + info.LeftPunctuator.Text + u"',";
	place += UnicodeStr(info.Word.Begin) + u"-" + UnicodeStr(info.Word.End);
	if (!info.RightPunctuator.Text.empty())
		place += u",'" + info.RightPunctuator.Text + u"'";
	log.AddStringAttribute(u"SourceTextInfo", place + u")", XPF_UseAttributeInTreePreview);

	CUnicodeString rendering = u"Transliterate=" + UnicodeStr(info.Transliterate) + u";UseMorphology=" +
	                           UnicodeStr(info.UseMorphology) + u";UseTranslationsDictionary=" +
	                           UnicodeStr(info.UseTranslationsDictionary) + u";MorphoLemma=" + info.Word.MorphoLemma +
	                           u";BracketCapitalization=";
	rendering += GetCapitalizationName(info.BracketCapitalization);
	log.AddStringAttribute(u"ExtendedSourceTextInfo", rendering);
}
