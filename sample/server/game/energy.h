#pragma once

class Session;

// What a mission costs. Time gives a point each ENERGYGAUGE_REQ_TIME until it is full, whenever the client asks for it.

void changeEnergy(Session& session, int by);  // with both of its notices: the status, and what the gauge shows
