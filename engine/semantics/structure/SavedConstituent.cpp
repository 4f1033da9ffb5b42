/*
 * Moves a saved state back into its node, so each saved state serves only once. The node's present
 * children are dropped from its list without being deleted.
 */
#include "semantics/structure/SavedConstituent.h"

void CSavedConstituent::RestoreTo(CConstituent& node) &&
{
	node.Dictionary = Node.Dictionary;
	node.Class = Node.Class;
	node.SourceClass = Node.SourceClass;
	node.SourceSyntParadigm = Node.SourceSyntParadigm;
	node.SourceLexeme = Node.SourceLexeme;
	node.ID = Node.ID;
	node.SourceConstituent = Node.SourceConstituent;
	node.Model = Node.Model;
	node.TextInfo = std::move(Node.TextInfo);
	node.SemanticValue = std::move(Node.SemanticValue);
	node.GrammarValue = std::move(Node.GrammarValue);
	node.Translations = std::move(Node.Translations);
	node.NamedProperties = std::move(Node.NamedProperties);
	node.IsSubstitutedProform = Node.IsSubstitutedProform;
	node.WasEverSubstitutedAsProform = Node.WasEverSubstitutedAsProform;
	node.IsSubstitutedConstituent = Node.IsSubstitutedConstituent;
	node.IsDiffTranslation = Node.IsDiffTranslation;
	node.IsSourceClassComplexIdiom = Node.IsSourceClassComplexIdiom;
	// Only the list comes back here. The Parent of each child is restored by that child's own
	// saved state, so a change that moved children needs those saved too.
	node.Children = std::move(Children);
	node.Parent = Parent;
}
