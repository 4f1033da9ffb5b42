#pragma once

class CConstituent;
class CSemanticClass;
class CSemanticValue;

// What a node means once it gets another class: the semantemes of that class take the place of those that its present
// one implies, and whatever else it says stays. The class of a term may speak for the new one. Nothing changes when the
// new class is above the present one.
void UpdateSemanticValueForClass(CSemanticValue& value, const CConstituent& constituent, const CSemanticClass& newClass,
                                 const CSemanticClass* termClass);

// Gives the node the class, with the meaning that goes with it. Unless it is forced, nothing happens if the node has
// that class or one below it.
enum class TClassChange : bool { IfNeeded, Forced };
void ChangeClassByCollocation(CConstituent& node, const CSemanticClass& newClass, const CSemanticClass* termClass,
                              TClassChange change = TClassChange::IfNeeded);
