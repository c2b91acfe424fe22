#pragma once

#include "model/action_records.h"

class kv_ByteReader;
class kv_ByteWriter;
namespace pugi {
class xml_node;
}

// The records of an action in the two forms of a model file. What an element lacks reads as 0.
namespace kv_ActionForms {

// For kv_Signal::Body, MoverDataBase, kv_MassAnitimeContainer and kv_ModelTimeData.
template <class Record>
void read(kv_ByteReader& in, Record& record);
template <class Record>
void write(kv_ByteWriter& out, const Record& record);
template <class Record>
void read(const pugi::xml_node& element, Record& record);
template <class Record>
void write(pugi::xml_node element, const Record& record);

// The kind that a file names: holds its record empty. False for one that there is not.
bool choose(int type, kv_Signal::Body& body);
bool choose(int physicsType, MoverDataBase& mover);

}  // namespace kv_ActionForms
