#pragma once

#include "model/model_file.h"

namespace pugi {
class xml_node;
}

// What happens in an action of a figure, besides the motion of its bones. Times are milliseconds; `at` may list
// several.
//   <action id="ATTACK_000" ms="600" blocks="250 350 600" hit="270 300">    where its blocks end, and when it strikes
//     <sound at="200" id="131083"/>
//     <effect at="250" key="200" depth="back" hue="0.5"/>                   drawn for the left; in front unless told
//     <shake at="270" power="4" ms="150"/>
//     <missile effect="202" shadow="203" end="204" speed="3" force="2"      every hit flies: metres a second
//              guided="true" ahead="20" height="40"/>                       it starts so far ahead and above the foot
//     <lunge out="200 300" back="420 600" share="0.5" units="10"/>          of the way to the target, and so much more
//     <dash block="1" speed="400"/>                                         a mover: its block waits for it
//     <leap block="1" angle="55" gravity="14" elastic="0.2" friction="0.8"> or this one
//       <spin degrees="-360" until="0.8" ease="easeInOut"/>                 in either; until this share of its time
//     </leap>
//   </action>
// One that is `like` another does what the children of that one say, and then what its own say.
void readDeeds(const pugi::xml_node& action, const pugi::xml_node& like, kv_ModelFile::Action& entry);

// For an attack or a launch that lasts so long.
void addTimeRecord(kv_ModelFile& model, std::uint32_t animationType, int ms);
